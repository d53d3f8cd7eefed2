import { vi } from 'vitest';
import type { Database } from '../../../platform/database';
import type { Outgoing } from '../../../platform/http';
import { connect, keepRecordsOn, listOf, recordOf, Refused, type AnyList, type AnyRecord } from '../../data';
import { entityOf } from '../../entity';
import type { OfflineCopy } from '../offline-copy';
import { openCopy } from '../open-copy';
import { tablesIn } from './device';

/** The fields in which people write. */
export const texts = { 'Core.Page': ['name', 'description'], 'Core.Submission': ['filename', 'session_id'] } as const;
export type Kind = keyof typeof texts;
export const kinds = Object.keys(texts) as Kind[];

export type Deliver = () => Promise<Response>;
export interface World {
  /** Requests that are still on their way, although their sender has given up. */
  readonly late: Deliver[];
  server(address: string, request: Outgoing): Promise<Response>;
  chance(): number;
  pick<T>(from: readonly T[]): T | undefined;
  newText(): string;
  /** What is done next to a submission that has answered these questions. Without `data` the answer is removed. */
  nextAnswer(answered: readonly number[]): { page_tile_id: number; data?: string };
  pass(milliseconds: number): void;
  officeActs(): void;
}

const breakDown = () => {
  throw new TypeError('Failed to fetch');
};

/** What can become of a request. */
const fates: ((deliver: Deliver, world: World, phone: Phone) => Promise<Response>)[] = [
  ...Array.from({ length: 8 }, () => (deliver: Deliver) => deliver()),
  async () => breakDown(),
  async deliver => deliver().then(breakDown),
  async (deliver, { late }) => {
    late.push(deliver);
    return breakDown();
  },
  async (deliver, { late }) => {
    late.push(deliver);
    return deliver();
  },
  async (deliver, _, phone) => phone.live().then(deliver),
  async (deliver, world, phone) => {
    const answer = await deliver();
    world.pass(10_000);
    await phone.live();
    world.pass(10_000);
    answer.headers.set('date', new Date().toUTCString()); // Some servers tell when they were done.
    return answer;
  },
  async deliver => new Response((await (await deliver()).text()).slice(0, -1)),
  async deliver => deliver().then(() => Response.json({ message: 'Bad gateway' }, { status: 502 })),
  async deliver => deliver().then(() => Response.json({ message: 'Something went wrong' }, { status: 500 })),
];

/** The real client on a bad connection. It may be killed at any step, and its clock may be wrong. */
export class Phone {
  isConnected = false;
  /** The last text that was typed in each field. */
  readonly typed = new Map<string, string>();
  private world!: World;
  private copy!: OfflineCopy;
  private open: AnyRecord[] = [];
  private stepsToLive = Infinity;
  private isInUse = false;

  constructor(
    private readonly database: Database,
    private readonly clockIsAhead: number,
  ) {
    const value = database.value.bind(database);
    database.value = (...statement) => {
      this.step();
      return value(...statement);
    };
  }

  async join(world: World) {
    this.world = world;
    this.isConnected = false;
    this.typed.clear();
    await this.start();
    await this.copy.tables.empty();
    await this.start();
  }

  /** From now on it is this phone that is used. */
  take() {
    keepRecordsOn(this.copy);
    connect({
      send: (address, request) => {
        const deliver = () => this.world.server(address, { ...request, signal: undefined });
        return this.isConnected ? deliver() : this.world.pick(fates)!(deliver, this.world, this);
      },
    });
  }

  /** Killed after so many statements and answers; then it answers nothing. */
  async sync(steps = Infinity) {
    this.take();
    this.stepsToLive = steps;
    const state = await this.copy.synchronise({ entities: kinds.map(entityOf) });
    const wasKilled = this.stepsToLive < 0;
    this.stepsToLive = Infinity;
    if (!wasKilled) return state;
    await this.start();
  }

  /** What goes on while a request is under way. */
  async live() {
    if (this.world.chance() < 0.3) this.world.officeActs();
    else await this.act();
  }

  /** Somebody makes, changes, deletes or looks up a record, perhaps on a screen that was opened long ago. */
  async act() {
    if (this.isInUse) return;
    this.isInUse = true;
    this.take();
    await this.doSomething().finally(() => {
      this.isInUse = false;
    });
  }

  private async doSomething() {
    const [pages, submissions] = await Promise.all(kinds.map(kind => (listOf(kind) as AnyList).fetch({ sort: texts[kind][0] })));
    const page = this.world.pick(pages!.models)?.id ?? null;
    const known = this.world.pick<AnyRecord>([...pages!, ...submissions!, ...this.open]);
    const change = () => known && this.type(known, this.world.pick(texts[known.entity.name as Kind])!);
    await this.world.pick([
      // It names its page twice, in a reference and in a text: both have to follow when the page gets its id.
      () => this.type(recordOf('Core.Page', { parent_id: page, menu: `in ${page}`, slug: this.world.newText() }), 'name'),
      () => this.type(recordOf('Core.Submission', { _submission_datas: [] }), 'filename'),
      change,
      change,
      change,
      () => known && this.remove(known),
      () =>
        known
          ?.copy()
          .fetch({ params: { expand: 'all' } }, { from: 'server' })
          .catch(unlessRefused),
    ])!();
  }

  private async type(record: AnyRecord, field: string) {
    const text = this.world.newText();
    const name = await this.nameOf(record);
    const written: { [place: string]: string | undefined } = { [field]: text };
    const answers = record.entity.name === 'Core.Submission' && (record.related('submission_datas') as AnyList | null);
    while (answers && this.world.chance() < 0.6) Object.assign(written, this.answer(answers));
    for (const place of Object.keys(written)) this.typed.delete(`${name} ${place}`);
    await record.save({ [field]: text });
    for (const [place, typed] of Object.entries(written)) if (typed) this.typed.set(`${record.get('cid')} ${place}`, typed);
    this.open.push(record);
  }

  private answer(answers: AnyList) {
    const questionOf = (answer: AnyRecord) => answer.get('page_tile_id') as number;
    const next = this.world.nextAnswer(answers.models.map(questionOf));
    const known = answers.models.find(answer => questionOf(answer) === next.page_tile_id);
    if (!known) answers.add(next);
    else if (next.data) known.set(next);
    else answers.remove(known);
    return { [`answer ${next.page_tile_id}`]: next.data };
  }

  private async remove(record: AnyRecord) {
    const cid = await this.nameOf(record);
    for (const key of this.typed.keys()) if (key.startsWith(`${cid} `)) this.typed.delete(key);
    this.open = this.open.filter(other => other.get('cid') !== cid);
    await record.destroy();
  }

  /** A record that came from the server gets its `cid` with its first change. */
  private async nameOf({ entity, id }: AnyRecord) {
    const { tables } = this.copy;
    const [row] = await tables.runSql(`SELECT cid FROM ${entity.table} WHERE id = ?`, await tables.renewed(String(id)));
    return row?.cid;
  }

  private step() {
    if (--this.stepsToLive < 0) throw new Error('Killed');
  }

  /** The database has outlived whoever was killed. */
  private async start() {
    this.open = [];
    const tables = tablesIn(this.database, work => {
      vi.setSystemTime(Date.now() + this.clockIsAhead);
      const outcomes = work();
      vi.setSystemTime(Date.now() - this.clockIsAhead);
      this.step();
      return outcomes;
    });
    this.copy = (await openCopy(tables, { features: [], owner: 1, mayDrop: () => true }))!;
  }
}

function unlessRefused(problem: unknown) {
  if (!(problem instanceof Refused)) throw problem;
}
