import { blank, type RecordOf } from '../../lib/data';
import { entityOf, type EntityName, type Row } from '../../lib/entity';
import { screens, type TileApplication } from '../../lib/shell';
import type { AnyView } from '../../lib/views';

/** The screen of a chart tile. */
export const chartScreens = (show: (options: TileApplication['options']) => Promise<AnyView>) =>
  screens({ routes: { '': ({ tile }) => show(tile.options) } });

/** One of its records. A page may hand it over, which spares the request. */
export async function obtain<N extends EntityName>(name: N, id: unknown, given: unknown, params?: Row) {
  const entity = entityOf(name);
  return (given ? blank.record(entity, given) : await blank.record(entity, { id }).fetch({ params })) as RecordOf<N>;
}
