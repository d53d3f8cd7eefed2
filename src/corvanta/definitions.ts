/*
 * Registers the Corvanta entities and tiles at run time, and adds the same names to the Entities
 * type.
 */
import '../core/definitions';
import { define, type Named } from '../lib/entity';
import * as records from './entities';
import * as tiles from './tiles';

define('Corvanta', records);
define('Corvanta', tiles);

declare module '../lib/entity/definition' {
  interface Entities extends Named<'Corvanta', typeof records>, Named<'Corvanta', typeof tiles> {}
}
