/*
 * Defines the image tiles as entities and makes their types known.
 */
import '../core/definitions';
import { define, type Named } from '../lib/entity';
import * as tiles from './tiles';

define('Image', tiles);

declare module '../lib/entity/definition' {
  interface Entities extends Named<'Image', typeof tiles> {}
}
