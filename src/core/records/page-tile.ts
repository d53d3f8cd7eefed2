import { AnyRecord, baseOf, behave, blank } from '../../lib/data';
import { kindOfTile } from '../../lib/entity';

export class PageTile extends baseOf('Core.PageTile') {
  /** The tile's own record, which a document is sent along with the placement. */
  get question(): unknown {
    return this.attributes._question;
  }

  /** Turns the plain `_question` into a record of the kind that the tile's type names. */
  setTileTypeModel() {
    if (this.question instanceof AnyRecord) return;
    const type = this.related('tile_type_id');
    if (!type) throw new Error(`Page tile ${this.id} came without its type: expand "tile_type_id"`);
    const entity = kindOfTile(type.attributes);
    if (!entity) throw new Error(`Page tile ${this.id} is of the unknown kind "${type.get('extends')}"`);
    this.set({ _question: blank.record(entity).set({ ...this.attributes._question }, { fromServer: true }) });
  }
}

export function setTileTypeModels(tiles: Iterable<PageTile>) {
  for (const tile of tiles) tile.setTileTypeModel();
}

declare module '../../lib/data/types' {
  interface Behaviours {
    'Core.PageTile': PageTile;
  }
}
behave('Core.PageTile', PageTile);
