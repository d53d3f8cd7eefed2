import '../definitions';
import './event';
import './login';
import './post';
import './property';

export { mayChange } from './authorship';
export type { Event } from './event';
export { memberRecords } from './login';
export { sortByCreated, sortByModified } from './order';
export type { Post } from './post';
