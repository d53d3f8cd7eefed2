import { Emitter, rowsIn, type LocalStore } from '../data';
import { uuids, type Entity, type Id, type Row } from '../entity';
import { CutOff } from './cut-off';
import { localEntities } from './layouts';
import { countCleanData, pullCleanData } from './pull';
import { presentRecord, pushDirtyData, type Refusal, type Run } from './push';
import type { Tables } from './remote';

export interface SyncState {
  /** What a running sync is doing. */
  way?: 'push' | 'pull';
  /** How many records have changes that the server has not seen, by entity. */
  unsent: { readonly [name: string]: number };
  refused: readonly Refusal[];
  /** Why the last sync did not come to its end. */
  problem?: unknown;
}

export interface SyncOrder {
  /** Only these. Stores that a usual pull leaves out are pulled when they are named. */
  entities?: readonly Entity[];
  isPushOnly?: boolean;
  beforePull?(): Promise<void>;
}

/**
 * The records that live on this device. Raises "saved" after each change, "change" with its state, and "progress".
 * The tables do one thing after the other, and storing a list of drawings takes them long: an answer of the server waits for them only
 * where they have something to add.
 */
export class OfflineCopy extends Emitter implements LocalStore {
  state: SyncState = { unsent: {}, refused: [] };
  /** Resolves when all that was asked for until now has ended. */
  idle: Promise<unknown> = Promise.resolve();
  private turns = 0;
  private lastTurnEnded = 0;
  private cutOff = new CutOff();

  constructor(readonly tables: Tables) {
    super();
  }

  get isRunning() {
    return this.turns > 0;
  }

  dirtyExists(entities: readonly Entity[] = []) {
    return Object.keys(this.state.unsent).some(name => !entities.length || entities.some(entity => entity.name === name));
  }

  async read<Answer>(entity: Entity, path: string, search: string): Promise<Answer> {
    return JSON.parse(await this.tables.read(entity.name, path, search));
  }

  async save(entity: Entity, changes: Row): Promise<Row> {
    const [saved] = await Promise.all([this.tables.save(entity.name, JSON.stringify(changes)), this.count()]);
    this.trigger('saved');
    return JSON.parse(saved);
  }

  async remove(entity: Entity, ids: readonly Id[]) {
    await Promise.all([this.tables.remove(entity.name, ids), this.count()]);
    this.trigger('saved');
  }

  hasUnsent(entity: Entity, ids: readonly Id[]) {
    return this.tables.hasUnsent(entity.name, ids);
  }

  async withUnsent<Answer>(entity: Entity, path: string, search: string, answer: Answer): Promise<Answer> {
    if (!this.dirtyExists([entity])) return asSent(answer);
    return JSON.parse(await this.tables.withUnsent(entity.name, path, search, JSON.stringify(answer)));
  }

  async renewed(address: string) {
    return address.search(uuids) < 0 ? address : this.tables.renewed(address);
  }

  mirror(entity: Entity, answer: string | Blob, askedAt: number) {
    return this.tables.mirror(entity.name, answer, this.isRunning || askedAt < this.lastTurnEnded);
  }

  remember(name: string, text: string) {
    return this.tables.remember(`text ${name}`, text);
  }
  recall(name: string) {
    return this.tables.recall(`text ${name}`);
  }

  /** Sends, then fetches: so the server's answers know what was changed here. It never fails: the state says how it ended. */
  synchronise({ entities, isPushOnly, beforePull }: SyncOrder = {}) {
    const { cutOff } = this;
    const all = entities ?? localEntities();
    return this.inTurn(async () => {
      try {
        cutOff.throwIfAborted();
        await this.push(cutOff, all);
        if (isPushOnly) return;
        await beforePull?.();
        await pullCleanData(
          this.run('pull', cutOff),
          all.filter(({ local }) => local?.offline && (entities || !local.customSync)),
        );
      } catch (problem) {
        this.tell({ problem });
      }
    });
  }

  /** Ends the running sync, and those that wait for it. */
  abort() {
    this.cutOff.abort();
    this.cutOff = new CutOff();
  }

  countNews() {
    return countCleanData(
      this.tables,
      localEntities().filter(({ local }) => local!.offline),
    );
  }

  /** Gives up a refused change: the record becomes what the server has of it. That needs a connection, unless it was made here. */
  drop({ change }: Refusal) {
    return this.inTurn(async () => {
      await this.tables.drop(change, await presentRecord(change, this.cutOff.reading));
      this.tell({ refused: this.state.refused.filter(refusal => refusal.change.cid !== change.cid) });
      this.trigger('saved'); // What pointed at it need wait no longer.
    });
  }

  async count() {
    this.tell({ unsent: await this.tables.unsent() });
  }

  private async push(cutOff: CutOff, entities: readonly Entity[]) {
    this.tell({ problem: undefined });
    const refused = await pushDirtyData(this.run('push', cutOff), entities);
    const untried = this.state.refused.filter(({ change }) => !entities.some(({ name }) => name === change.name));
    this.tell({ refused: [...untried, ...refused] });
  }

  /** One at a time: two pushes would send the same change twice. */
  private inTurn(work: () => Promise<void>) {
    this.turns++;
    const turn = this.idle.then(work).finally(async () => {
      await this.count().catch(problem => this.tell({ problem }));
      this.turns--;
      this.lastTurnEnded = performance.now();
      this.tell({ way: undefined });
    });
    this.idle = Promise.allSettled([turn]);
    return turn.then(() => this.state);
  }

  private run(way: 'push' | 'pull', cutOff: CutOff): Run {
    const report = (processed: number, total: number) => {
      if (way !== this.state.way) this.tell({ way });
      this.trigger('progress', way, processed, total);
    };
    return { tables: this.tables, cutOff, report };
  }

  private tell(news: Partial<SyncState>) {
    this.state = { ...this.state, ...news };
    this.trigger('change', this.state);
  }
}

function asSent<Answer>(answer: Answer) {
  for (const row of rowsIn(answer as Row)) if (row?.id) row.dirty = 0; // A count has no rows.
  return answer;
}
