/*
 * Registers the definitions of all hosts under `Examples` and adds their types to `Entities`.
 */
import '../core/late-definitions';
import { defineShelves, type Shelved } from '../lib/entity';
import * as hosts from './hosts';

defineShelves('Examples', hosts);

declare module '../lib/entity/definition' {
  interface Entities extends Shelved<'Examples', typeof hosts> {}
}
