// A small world of its own, so that these tests say what the engine does whatever the features define.
import { define, type Named } from '../../entity';
import { models } from '../classes';
import * as definitions from './library-entities';

define('Library', definitions);

declare module '../../entity/definition' {
  interface Entities extends Named<'Library', typeof definitions> {}
}

export const Library = models('Library');
