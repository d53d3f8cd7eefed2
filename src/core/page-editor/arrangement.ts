import { listIdOf } from '../../lib/admin/tiles';
import { action, Emitter, listOf, type EntityList, type RecordOf } from '../../lib/data';
import { Previews } from './previews';

export type PageTile = RecordOf<'Core.PageTile'>;

/** One column of one row. */
export interface Cell {
  id: string;
  row: number;
  column: number;
  tiles: EntityList<'Core.PageTile'>;
}

interface Position {
  id: number;
  row: number;
  column: number;
  order: number;
}

const readTiles = action<{ area: number }, (Position & { html: string })[]>({ method: 'GET', path: '/admin/pages/tiles/:area' });
const moveTiles = action<{ area: number; tiles: Position[] }>({ method: 'PUT', path: '/admin/pages/tiles/:area' });

/** Which tile stands where in one content area. Raises "change" when rows or columns may have come or gone. */
export class Arrangement extends Emitter {
  readonly previews = new Previews();
  private readonly cells = new Map<string, Cell>();
  /** Requests go one after the other, so that none is overtaken by an older one. */
  private last: Promise<unknown> = Promise.resolve();
  private moves = 0;

  constructor(readonly area: number) {
    super();
  }

  /** The rows in use, each with an empty cell at its end, and an empty row below. The first row is always there. */
  get grid() {
    const used = [...this.cells.values()].filter(({ tiles }) => tiles.length);
    return withSpare([0, ...used.map(({ row }) => row)], used.length > 0).map(row => {
      const columns = used.filter(cell => cell.row === row).map(({ column }) => column);
      return withSpare(columns.length ? columns : [0], columns.length > 0).map(column => this.cell(row, column));
    });
  }

  async load(): Promise<void> {
    const { moves } = this;
    const placed = await this.inTurn(() => readTiles({ area: this.area }));
    if (moves !== this.moves) return this.load(); // A tile has been moved since, and would jump back.
    this.previews.follow(placed);
    for (const { row, column } of placed) this.cell(row, column);
    for (const { row, column, tiles } of this.cells.values()) {
      tiles.set(
        placed.filter(tile => tile.row === row && tile.column === column).map(({ id }) => ({ id })),
        { fromServer: true },
      );
    }
    this.trigger('change');
  }

  /** Stores where the tiles stand now. After a failure they go back to where the server has them. */
  async save() {
    const tiles = [...this.cells.values()].flatMap(({ row, column, tiles: { models } }) =>
      models.map(({ id }, index) => ({ id: Number(id), row, column, order: index + 1 })),
    );
    this.moves++;
    this.trigger('change');
    try {
      await this.inTurn(() => moveTiles({ area: this.area, tiles }));
    } catch (problem) {
      await Promise.allSettled([this.load()]);
      throw problem;
    }
  }

  private cell(row: number, column: number) {
    const id = listIdOf({ row, column });
    if (!this.cells.has(id)) this.cells.set(id, { id, row, column, tiles: listOf('Core.PageTile') });
    return this.cells.get(id)!;
  }

  private inTurn<Answer>(request: () => Promise<Answer>) {
    const answer = this.last.then(request, request);
    this.last = answer;
    return answer;
  }
}

function withSpare(numbers: readonly number[], needsSpare: boolean) {
  const sorted = [...new Set(numbers)].sort((a, b) => a - b);
  return needsSpare ? [...sorted, sorted.at(-1)! + 1] : sorted;
}
