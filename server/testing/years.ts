import { cpSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { entityOf, type EntityName } from '../../src/lib/entity';
import { Database } from '../database';
import { FileStore } from '../files/store';
import { pairsOf, storedEntities } from '../records';
import * as passwords from '../session/passwords';
import { testServer, type TestServer } from '.';

/**
 * Years at random: people take steps that are drawn by lot, and after every few steps all truths must hold.
 *
 * - A step first draws whom it happens to, then sends to the real server what they would send, and notes in the ledger
 *   what is so now. Where there is nobody to draw, it is left out. One that is to come more often stands there twice, in other words.
 * - A truth returns what is found on the server, and what the ledger knows. The two must be equal.
 * - The ledger is a class that extends `Years`, which draws, sends, and keeps the story for the report of a failure.
 *
 * To add a step or a truth, write it into its table, under the words in which the people who use the system would tell it.
 */
interface Life<Ledger extends Years> {
  seed: 'core' | 'world';
  /** Fills the site before the first day, once for all seeds. */
  fill?: (site: TestServer) => void;
  Ledger: new (site: TestServer, seed: number) => Ledger;
  steps: { [told: string]: (ledger: Ledger) => unknown };
  truths: { [told: string]: (ledger: Ledger) => Sides | Promise<Sides> };
  /** The steps with which each life begins. */
  first?: readonly string[];
  /** How often the truths are asked for, how many steps come before, and how many days pass, more or less. */
  rounds: number;
  stepsEach: number;
  days: number;
}
type Sides = readonly [found: unknown, known: unknown];

export const administrator = 'admin@example.com';

const firstSeed = Number(process.env.SEED ?? 1);
const seeds = Number(process.env.SEEDS ?? (process.env.SEED ? 1 : 3));

export function testYears<Ledger extends Years>(name: string, life: Life<Ledger>) {
  const folder = mkdtempSync(join(tmpdir(), 'years-'));
  const [start, copy] = [join(folder, 'start'), join(folder, 'copy')];
  const firstDay = new Date('2026-02-01T10:00:00');
  const open = (data: string) => {
    vi.setSystemTime(firstDay);
    const database = new Database(join(data, 'site.db'));
    database.script('PRAGMA synchronous = OFF'); // Nobody needs it after a power cut.
    return testServer({ seed: life.seed, files: new FileStore(data), database });
  };

  beforeAll(() => {
    vi.useFakeTimers({ toFake: ['Date'] });
    vi.spyOn(passwords, 'hashPassword').mockImplementation(password => password); // It takes long on purpose.
    mkdirSync(start);
    const site = open(start);
    life.fill?.(site);
    site.server.runScheduled(); // Whatever is due on the first day is done once.
    site.server.close();
  });
  afterAll(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
    rmSync(folder, { recursive: true });
  });

  test.each(Array.from({ length: seeds }, (_, index) => firstSeed + index))(`${name}, SEED=%i`, { timeout: 0 }, async seed => {
    cpSync(start, copy, { recursive: true });
    const ledger = new life.Ledger(open(copy), seed);
    try {
      await live(ledger, life);
    } catch (problem) {
      throw new Error(`SEED=${seed} lives through it again. What happened last:\n${ledger.story.slice(-40).join('\n')}`, {
        cause: problem,
      });
    } finally {
      ledger.server.close();
      rmSync(copy, { recursive: true });
    }
  });
}

async function live<Ledger extends Years>(ledger: Ledger, { first = [], steps, truths, rounds, stepsEach, days }: Life<Ledger>) {
  for (const step of first) await ledger.take(step, steps[step]!);
  for (let round = 0; round < rounds; round++) {
    for (let count = 0; count < stepsEach; count++) await ledger.take(...ledger.pick(Object.entries(steps)));
    ledger.pass(days);
    for (const truth of Object.entries({ ...truths, ...alwaysTrue })) await ledger.check(...truth);
  }
}

/** Thrown where a step or a truth needs somebody or something of which there is none now. It is then left out. */
class NoneLeft extends Error {}

export class Years {
  /** The steps, each with what was sent and answered. */
  readonly story: string[] = [];
  readonly server;
  /** What the next draw follows from. It begins with the seed. */
  private state: number;
  private words = 0;
  private signedIn?: string;

  constructor(
    readonly site: TestServer,
    seed: number,
  ) {
    this.server = site.server;
    this.state = seed * 104_729;
  }

  /** A whole number from 0 to just below this one. */
  below(end: number) {
    this.state = (this.state * 48_271) % 2_147_483_647;
    return Math.floor((this.state / 2_147_483_647) * end);
  }
  pick<T>(from: readonly T[]): T {
    if (!from.length) throw new NoneLeft();
    return from[this.below(from.length)]!;
  }
  some<T>(from: readonly T[]) {
    return from.filter(() => this.below(2));
  }
  /** One that stands nowhere else. */
  word() {
    return `word${++this.words}x`;
  }

  /** Until the next step or truth: any step may end somebody's session. */
  signIn(email?: string) {
    if (email !== this.signedIn) this.site.as(email);
    this.signedIn = email;
  }
  /** Sent by the person with this login, or by a visitor. It may be refused, but never fail. */
  async send(email: string | undefined, method: string, address: string, sent?: unknown, headers = {}) {
    this.signIn(email);
    const answer = await this.site.request(method, address, sent, headers);
    const refusal = answer.status === 200 ? '' : JSON.stringify(answer.body);
    const body = JSON.stringify(sent)?.slice(0, 500) ?? '';
    this.story.push(`    ${email ?? 'a visitor'} ${method} ${address} ${body} ${answer.status} ${refusal}`);
    expect(answer.status).toBeLessThan(500);
    return answer;
  }
  /** For what must not be refused. Returns the body of the answer. */
  async ask(...request: Parameters<Years['send']>) {
    const { status, body } = await this.send(...request);
    expect(status, 'this is refused').toBe(200);
    return body;
  }

  async take(told: string, step: (ledger: this) => unknown) {
    this.signIn();
    this.story.push(`${new Date().toDateString()}: ${told}`);
    await this.unlessNoneLeft(() => step(this));
  }
  async check(told: string, truth: (ledger: this) => Sides | Promise<Sides>) {
    this.signIn();
    const { length } = this.story;
    this.story.push(`${new Date().toDateString()}: is it true that ${told}?`);
    await this.unlessNoneLeft(async () => {
      const [found, known] = await truth(this);
      expect(found, told).toEqual(known);
    });
    this.story.length = length; // What a truth has asked is told only if it fails.
  }
  pass(days: number) {
    vi.setSystemTime(Date.now() + (this.below(2 * days * 24) + 1) * 3_600_000);
    this.server.runScheduled();
  }
  private async unlessNoneLeft(work: () => unknown) {
    try {
      await work();
    } catch (problem) {
      if (!(problem instanceof NoneLeft)) throw problem;
    }
  }
}

const alwaysTrue: Life<Years>['truths'] = {
  'nothing points to a record that is gone': ({ server }) => [lostReferences.flatMap(lost => server.database.column(lost)), []],
  async 'whoever saves a form without a change changes nothing'(years) {
    const { table, urls } = years.pick(storedEntities());
    const ids = years.server.database.column(`SELECT id FROM ${table}`);
    const address = `${urls.admin}/${years.pick(ids)}?expand=all`;
    const read = async () => JSON.stringify(await years.ask(administrator, 'GET', address)).replace(/,"modified":"[^"]*"/g, '');
    const before = await read();
    const { status, body } = await years.send(administrator, 'PUT', address, JSON.parse(before));
    const isOfPublishedDocument = / is published\./.test(body.message); // That takes no save at all.
    return [
      [status, JSON.parse(await read())],
      [isOfPublishedDocument ? 409 : 200, JSON.parse(before)],
    ];
  },
};

/** Statements that find what leads nowhere, one for each relation. */
const lostReferences = storedEntities().flatMap(entity =>
  entity.relations.flatMap(({ key, field }) => {
    const { place, table, other } = pairsOf(entity, key);
    if (field.computed || field.snapshot || !['here', 'between'].includes(place)) return [];
    const there = `SELECT id FROM ${entityOf(field.to as EntityName).table}`;
    return `SELECT '${entity.name}.${key} ' || "${other}" FROM ${table} WHERE "${other}" > 0 AND "${other}" NOT IN (${there})`;
  }),
);
