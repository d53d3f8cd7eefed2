import '../definitions';
import './event';
import './login';
import './post';

export { mayChange } from './authorship';
export type { Event } from './event';
export { memberRecords } from './login';
export { sortByCreated, sortByModified } from './order';
export type { Post } from './post';
export { noOptOut } from './property';
