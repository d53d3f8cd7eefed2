/*
 * Builds the models of the Corvanta entities; the imports without names run first, for their
 * effects alone.
 */
import '../entities';
import { models } from '../lib/data';
import './records/event';
import './records/login';
import './records/post';

export const Model = models('Corvanta');

export type { Event } from './records/event';
export { memberRecords } from './records/login';
export { sortByCreated, sortByModified } from './records/order';
export type { Post } from './records/post';
