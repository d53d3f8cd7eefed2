import { isMissing, Refused, type AnyRecord, type SetOptions } from '../data';
import type { Row } from '../entity';
import { reportFailure, whileUnderWay } from '../views';
import { canBeArchived, itemsOf, titleKeyOf, type HostOptions } from './options';

/** The board at one moment: its columns with their items, and of each record the values that the board changes. */
export interface Arrangement {
  columns: Map<AnyRecord, readonly AnyRecord[]>;
  values: Map<AnyRecord, Row>;
}

/**
 * Sends what has been changed on the screen, one change after the other, so that an older order never arrives last.
 * When one is refused the board goes back to what the server has, and the changes that were built on it are dropped.
 */
export class Changes {
  /** Resolves when nothing is left to send. */
  sent: Promise<unknown> = Promise.resolve();
  private confirmed!: Arrangement;
  private latest!: Arrangement;
  private refusals = 0;

  constructor(
    private readonly options: HostOptions,
    private readonly fetchBoard: () => Promise<unknown>,
  ) {
    this.begin();
  }

  /** Takes the board as it stands for what the server has. */
  begin() {
    this.confirmed = this.latest = this.arrangement();
  }

  /** Stores what the screen shows now, by `request`. Resolves with whether it was stored. */
  send(request: (wanted: Arrangement) => Promise<unknown>, report: (problem: unknown) => unknown = reportFailure) {
    const wanted = (this.latest = this.arrangement());
    const { refusals } = this;
    const isStored = this.sent.then(async () => {
      if (refusals !== this.refusals) return false;
      try {
        await request(wanted);
        this.confirmed = wanted;
        return true;
      } catch (problem) {
        this.refusals++;
        this.latest = this.confirmed;
        this.takeBack({ fromServer: true });
        void report(problem);
        // What somebody has deleted would have every later change refused as well.
        if (isMissing(problem) || this.lacksColumn(problem)) void this.fetchBoard().catch(reportFailure);
        return false;
      }
    });
    this.sent = isStored;
    return whileUnderWay(isStored);
  }

  /** Undoes what has been changed on the screen and not handed to `send`. */
  takeBack(options?: SetOptions) {
    const { columns, values } = this.latest;
    for (const [record, former] of values) record.set(former, options);
    for (const [column, items] of columns) {
      for (const item of items) item.set({ [this.options.itemForeignKeyCategory]: column.id }, { ...options, silent: true });
      itemsOf(column, this.options).set(items);
    }
    this.options.categoryCollection.set([...columns.keys()]);
  }

  /** Whether an item was refused for the column that it was put into. */
  private lacksColumn(problem: unknown) {
    return problem instanceof Refused && this.options.itemForeignKeyCategory in problem.errors;
  }

  private arrangement(): Arrangement {
    const columns = new Map(this.options.categoryCollection.models.map(column => [column, itemsOf(column, this.options).models]));
    const records = [...columns.keys(), ...[...columns.values()].flat()];
    return { columns, values: new Map(records.map(record => [record, valuesOf(record)])) };
  }
}

function valuesOf(record: AnyRecord): Row {
  const keys = [titleKeyOf(record), 'order', ...(canBeArchived(record) ? ['is_active'] : [])];
  return Object.fromEntries(keys.map(key => [key, record.get(key)]));
}
