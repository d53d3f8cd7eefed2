// The records of the product that no first screen needs. A module that uses one imports this.
import { define, type Named } from '../lib/entity';
import * as records from './entities/late';

define('Corvanta', records);

declare module '../lib/entity/definition' {
  interface Entities extends Named<'Corvanta', typeof records> {}
}
