import { blank, type RecordOf } from '../../lib/data';
import { entityOf, type EntityName, type Row } from '../../lib/entity';
import { screens, type TileApplication } from '../../lib/shell';
import type { AnyView } from '../../lib/views';
import { ChartError } from './card';

interface ChartTile<Settings extends EntityName, Data extends EntityName> {
  /** The tile's record and the record of its figures, each with the parameters that it is asked for with. */
  settings: { name: Settings; params?: Row };
  data: { name: Data; params?: Row };
  show(settings: RecordOf<Settings>, data: RecordOf<Data>): AnyView;
}

/** The screens of a chart tile. A page may hand over either record, as `model` and `data`, which spares its request. */
export function chartScreens<Settings extends EntityName, Data extends EntityName>({ settings, data, show }: ChartTile<Settings, Data>) {
  async function start({ tile: { options } }: { tile: TileApplication }) {
    try {
      const records = [obtain(settings, options.featureTileId, options.model), obtain(data, options.tileAppId, options.data)];
      return show(...((await Promise.all(records)) as [RecordOf<Settings>, RecordOf<Data>])); // They were made by these names.
    } catch (problem) {
      return new ChartError({ problem });
    }
  }
  return screens({ routes: { '': start } });
}

async function obtain({ name, params }: { name: EntityName; params?: Row }, id: unknown, given: unknown) {
  return given ? blank.record(entityOf(name), given) : blank.record(entityOf(name), { id }).fetch({ params });
}
