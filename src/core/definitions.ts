// The records and tiles of Core that come with the first script.
import { defineShelves, type Shelved } from '../lib/entity';
import * as records from './entities';
import * as tiles from './tiles';

defineShelves('Core', records);
defineShelves('Core', tiles);

declare module '../lib/entity/definition' {
  interface Entities extends Shelved<'Core', typeof records>, Shelved<'Core', typeof tiles> {}
}
