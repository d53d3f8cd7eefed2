// The records and tiles of Core that no first screen needs.
import './definitions';
import { defineShelves, type Shelved } from '../lib/entity';
import * as records from './entities/late';
import * as tiles from './tiles/late';

defineShelves('Core', records);
defineShelves('Core', tiles);

declare module '../lib/entity/definition' {
  interface Entities extends Shelved<'Core', typeof records>, Shelved<'Core', typeof tiles> {}
}
