import { listIdOf } from '../../lib/admin/tiles';
import { action, Emitter, listOf, Queue, type EntityList, type RecordOf } from '../../lib/data';
import { whileUnderWay } from '../../lib/views';
import { Previews } from './previews';

export type PageTile = RecordOf<'Core.PageTile'>;

/** `parent_id` is the page tile of a builder, or 0 for the content area itself. */
interface Address {
  parent_id: number;
  row: number;
  column: number;
}

/** One column of one row. */
export interface Cell extends Address {
  id: string;
  label?: string;
  tiles: EntityList<'Core.PageTile'>;
}

/** Without `cells` a builder has rows and columns wherever its tiles stand, as the content area has. */
interface Builder {
  name?: string;
  cells?: Pick<Cell, 'row' | 'column' | 'label'>[][];
}

interface Position extends Address {
  id: number;
  order: number;
}

const readTiles = action<{ area: number }, (Position & { html: string; builder?: Builder; isQuestion?: boolean })[]>({
  method: 'GET',
  path: '/admin/pages/tiles/:area',
});
const moveTiles = action<{ area: number; tiles: Position[] }>({ method: 'PUT', path: '/admin/pages/tiles/:area' });

/** Which tile stands where in one content area. Raises "change" when rows or columns may have come or gone. */
export class Arrangement extends Emitter {
  readonly previews = new Previews();
  /** The builders in the area, by the ids of their page tiles. */
  builders = new Map<number, Builder>();
  /** The tile that was moved, added or copied last, for those who cannot see where it went. */
  latest = 0;
  private questions = new Set<number>();
  private readonly cells = new Map<string, Cell>();
  /** What stands in each cell on the server, as far as this page knows. */
  private readonly stored = new Map<Cell, readonly PageTile[]>();
  /** Requests go one after the other, so that none is overtaken by an older one. */
  private readonly requests = new Queue();
  private moves = 0;

  constructor(
    readonly area: number,
    /** Of a document's area, whose outermost tiles are these. */
    readonly slides?: EntityList<'Core.SlideBuilderTile'>,
    /** Then its second row is always there, too: a layout need not have anything in the bar. */
    private readonly isLayout = false,
  ) {
    super();
  }

  /** The cells of a builder, or with 0 of the content area, line by line. */
  gridOf(parent_id: number): Cell[][] {
    const own = this.builders.get(parent_id)?.cells;
    if (!own) return this.freeGrid(parent_id);
    return own.map(line => line.map(({ label, ...cell }) => Object.assign(this.cell({ parent_id, ...cell }), { label })));
  }

  /** The cell in which the page tile with this id stands. */
  cellOf(id: number) {
    return [...this.cells.values()].find(({ tiles }) => tiles.get(id));
  }

  /** All that stands in a builder, however deep, in reading order. */
  tilesIn(parent_id: number): number[] {
    if (!this.builders.has(parent_id)) return [];
    const own = this.gridOf(parent_id).flatMap(line => line.flatMap(({ tiles }) => tiles.models.map(({ id }) => Number(id))));
    return own.flatMap(id => [id, ...this.tilesIn(id)]);
  }

  /** The number by which rules know a question on its slide; 0 for any other tile. */
  numberOf(id: number) {
    if (!this.slides) return 0;
    let slide = id;
    while (this.cellOf(slide)?.parent_id) slide = this.cellOf(slide)!.parent_id;
    return (
      this.tilesIn(slide)
        .filter(tile => this.questions.has(tile))
        .indexOf(id) + 1
    );
  }

  async load(): Promise<void> {
    const { moves } = this;
    const placed = await this.requests.run(() => readTiles({ area: this.area }));
    if (moves !== this.moves) return this.load(); // A tile has been moved since, and would jump back.
    this.previews.follow(placed);
    this.builders = new Map(placed.flatMap(({ id, builder }) => (builder ? [[id, builder]] : [])));
    this.questions = new Set(placed.filter(tile => tile.isQuestion).map(({ id }) => id));
    const homes = placed.map(tile => this.cell(tile));
    for (const cell of this.cells.values()) {
      cell.tiles.set(
        placed.filter((_, index) => homes[index] === cell).map(({ id }) => ({ id })),
        { fromServer: true },
      );
      this.stored.set(cell, cell.tiles.models);
    }
    this.trigger('change');
  }

  /** Takes in an element that a tile administration has put on the page and started. The next `load` says where it stands. */
  adopt(element: HTMLElement) {
    this.latest = Number(element.dataset.pageTileId);
    this.previews.of(this.latest).replaceChildren(element);
  }

  /** `index` counts among the other tiles of that cell. */
  move(id: number, to: Cell, index: number) {
    this.latest = id;
    const from = this.cellOf(id)!.tiles;
    const tile = from.get(id)!;
    from.remove(tile);
    to.tiles.add(tile, { at: index });
    return this.save();
  }

  /** Stores the cells that were changed here: others may have been arranged anew. After a failure all go back to what the server has, or had. */
  async save() {
    this.moves++;
    this.trigger('change');
    try {
      await whileUnderWay(this.requests.run(() => this.storeChanged()));
    } catch (problem) {
      await this.load().catch(() => this.putBack());
      throw problem;
    }
  }

  private putBack() {
    for (const cell of this.cells.values()) cell.tiles.set(this.stored.get(cell) ?? []);
    this.trigger('change');
  }

  private async storeChanged() {
    const shown = [...this.cells.values()].map(cell => [cell, cell.tiles.models] as const);
    // Where a tile has only gone, the others keep their places, which may be new ones by now.
    const changed = shown.filter(([cell, models]) => {
      const before = this.stored.get(cell) ?? [];
      return idsIn(models) !== idsIn(before.filter(tile => models.includes(tile)));
    });
    const tiles = changed.flatMap(([{ parent_id, row, column }, models]) =>
      models.map(({ id }, index) => ({ id: Number(id), parent_id, row, column, order: index + 1 })),
    );
    await moveTiles({ area: this.area, tiles });
    for (const [cell, models] of shown) this.stored.set(cell, models);
  }

  /** The rows in use, each with an empty cell at its end, and an empty row below. The first row is always there. */
  private freeGrid(parent_id: number) {
    const used = [...this.cells.values()].filter(cell => cell.parent_id === parent_id && cell.tiles.length);
    const first = this.isLayout && !parent_id ? [0, 1] : [0];
    return withSpare([...first, ...used.map(({ row }) => row)], used.length > 0).map(row => {
      const columns = used.filter(cell => cell.row === row).map(({ column }) => column);
      return withSpare(columns.length ? columns : [0], columns.length > 0).map(column => this.cell({ parent_id, row, column }));
    });
  }

  private cell({ parent_id, row, column }: Address) {
    const id = listIdOf({ parent_id, row, column });
    if (!this.cells.has(id)) this.cells.set(id, { id, parent_id, row, column, tiles: listOf('Core.PageTile') });
    return this.cells.get(id)!;
  }
}

const idsIn = (tiles: readonly PageTile[]) => tiles.map(({ id }) => id).join();

function withSpare(numbers: readonly number[], needsSpare: boolean) {
  const sorted = [...new Set(numbers)].sort((a, b) => a - b);
  return needsSpare ? [...sorted, sorted.at(-1)! + 1] : sorted;
}
