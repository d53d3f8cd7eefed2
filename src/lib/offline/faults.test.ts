/*
 * Plays random runs in which two phones and the office change the same records, and checks that no
 * text is lost, stored twice or undone. `Run` deals out chance, time and texts from one seed; the
 * rules near the end watch what the server writes and note faults in `history`; `end` compares
 * what the phones and the office show. Server, phones and `history` are shared by the runs, so
 * `start` has to reset them before a run acts.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { EntityRules } from '../../../server/records';
import { testServer } from '../../../server/testing';
import { databaseInMemory } from '../../platform/database';
import type { Outgoing } from '../../platform/http';
import { listOf, type AnyList } from '../data';
import { entityOf, type Row } from '../entity';
import { kinds, Phone, texts, type Deliver, type Kind, type World } from './testing/unlucky-phone';

// SEEDS=10000 plays more runs; SEED=77 SEEDS=1 plays one of them again.
const [firstSeed, seeds] = [Number(process.env.SEED ?? 1), Number(process.env.SEEDS ?? 60)];

// Timers stay real; the runs move the date themselves through `pass`.
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'] }));
afterAll(() => void vi.useRealTimers());

test(`nothing is lost or doubled in ${seeds} runs on a bad connection`, { timeout: 0 }, async () => {
  for (let seed = firstSeed; seed < firstSeed + seeds; seed++) {
    try {
      const run = await Run.start(seed);
      for (let turn = 0; turn < 20; turn++) await run.turn();
      await run.end();
    } catch (problem) {
      throw new Error(`To see it again: SEED=${seed} SEEDS=1`, { cause: problem });
    }
  }
});

// Round after round replays seed 1 with the same preparation, but allows the second sync one step
// more than the round before, until it returns a result. Whatever the step at which it stopped,
// `end` must still find both sides in agreement.
test('a sync may be killed at every one of its steps', { timeout: 0 }, async () => {
  let steps = 0;
  for (let isDone = false; !isDone; steps++) {
    const [run, phone] = [await Run.start(1), phones[0]!];
    phone.isConnected = true;
    for (let act = 0; act < 4; act++) await phone.act();
    await phone.sync();
    for (let act = 0; act < 5; act++) await phone.act();
    run.officeActs();
    isDone = !!(await phone.sync(steps));
    await run.end();
  }
  // Guards the loop itself: if the sync were done after a few steps, hardly any interruption would
  // have been tried.
  expect(steps).toBeGreaterThan(50);
});

/** Two phones and the office change the same records. The same seed gives the same run. */
class Run implements World {
  readonly late: Deliver[] = [];
  private time = Date.parse('2026-03-01T10:00:00Z');
  private written = 0;

  private constructor(private state: number) {}

  static async start(seed: number) {
    // The factor sets neighbouring seeds apart: seed 1 starts at 104729, seed 2 at 209458. The
    // state must not be 0, from which `chance` would give 0 for good.
    const run = new Run((seed * 104_729) % 2_147_483_647);
    const entities = [...kinds, 'Core.SubmissionData', 'Core.ContentArea'] as const;
    for (const table of [...entities.map(name => entityOf(name).table), 'receipts', 'deletions'])
      server.database.run(`DELETE FROM ${table}`);
    // A new run counts its texts from 1 again, so those remembered from the former run would look
    // repeated.
    history = noHistory();
    run.pass(0);
    for (const phone of phones) await phone.join(run);
    return run;
  }

  async server(address: string, request: Outgoing) {
    return server.app.request(address, request);
  }
  /**
   * The product stays below 2^53 and is therefore exact, which makes a run repeatable. After seed
   * 1 the first state is 760406265, so the result is about 0.354, and `below(20)` would make 7 of
   * it.
   */
  chance() {
    return (this.state = (this.state * 48_271) % 2_147_483_647) / 2_147_483_647;
  }
  below(end: number) {
    return Math.floor(this.chance() * end);
  }
  pick<T>(from: readonly T[]) {
    return from[this.below(from.length)];
  }
  /**
   * The tildes mark both ends, because texts are looked for inside longer strings: ~1~ is not
   * found in ~12~.
   */
  newText() {
    return `~${++this.written}~`;
  }
  /** Mostly a question that nobody else answers; the first one they all do. */
  nextAnswer(answered: readonly number[]) {
    // The counter is shared with `newText`, so the second number is at least 2 and has not been
    // given out before in this run.
    const page_tile_id = this.pick([1, ++this.written + 1, ...answered])!;
    if (!answered.includes(page_tile_id) || this.chance() < 0.7) return { page_tile_id, data: this.newText() };
    // Noted before the answer goes, because `watchingAnswers` takes the loss of an answer for a
    // fault unless its question is listed here.
    history.withdrawn.add(page_tile_id);
    return { page_tile_id };
  }
  pass(milliseconds: number) {
    vi.setSystemTime((this.time += milliseconds));
  }

  async turn() {
    this.pass(this.below(600_000));
    const phone = this.pick(phones)!;
    // Of seven equal chances a phone's acts have two and its syncs three, one of them with a limit
    // below 120 steps. When nothing is late, `splice` returns an empty array and the turn has no
    // effect.
    await this.pick<() => unknown>([
      () => this.officeActs(),
      () => phone.act(),
      () => phone.act(),
      () => phone.sync(),
      () => phone.sync(),
      () => phone.sync(this.below(120)),
      () => this.late.splice(this.below(this.late.length), 1)[0]?.(),
    ])!();
    for (const each of phones) await expectNothingLost(each);
  }

  officeActs() {
    const kind = this.pick(kinds)!;
    const records = server.records(kind);
    // The `undefined` among the choices leads to a new record: with three records there, one time
    // in four.
    const known = this.pick([undefined, ...records.list({ sort: 'id' })]);
    if (known && this.chance() < 0.3) records.remove([known.id]);
    else if (known && kind === 'Core.Submission' && this.chance() < 0.7) this.officeAnswers(known.id);
    else if (known) records.save({ [this.pick(texts[kind])!]: this.newText() }, known.id);
    else records.save({ [texts[kind][0]]: this.newText(), ...(kind === 'Core.Page' && { slug: this.newText() }) });
  }

  private officeAnswers(submission_id: number) {
    const records = server.records('Core.SubmissionData');
    const answers = records.list({ submission_id, sort: 'id' });
    const next = this.nextAnswer(answers.map(({ page_tile_id }) => page_tile_id));
    const known = answers.find(({ page_tile_id }) => page_tile_id === next.page_tile_id);
    // `nextAnswer` leaves out the data only for a question that has been answered, so `known` is
    // there to be removed.
    if (next.data) records.save({ ...next, submission_id }, known?.id);
    else records.remove([known!.id]);
  }

  /** Once the connection is good all agree, and what still arrives late changes nothing. */
  async end() {
    // Twice round, because the first phone cannot receive what the second has yet to send.
    for (const phone of [...phones, ...phones]) {
      phone.isConnected = true;
      expect(await phone.sync()).toEqual({ unsent: {}, refused: [] });
    }
    // Taken before the late requests arrive, so that anything they alter shows as a difference, in
    // the office or on a phone.
    const result = await shownTo();
    for (const deliver of this.late) await deliver();
    for (const viewer of [undefined, ...phones]) expect(await shownTo(viewer)).toEqual(result);
    for (const phone of phones) await expectNothingLost(phone);
    expect(history.faults).toEqual([]);
    expect(result.filter(row => answersTwice(row) || hasLostItsPage(row))).toEqual([]);
  }
}

/** What was typed last is still on the phone, or has been on the server. */
async function expectNothingLost(phone: Phone) {
  const here = JSON.stringify(await shownTo(phone));
  expect([...phone.typed.values()].filter(text => !here.includes(text) && !history.texts.has(text))).toEqual([]);
}

/** What somebody sees, on a phone or in the office. */
async function shownTo(phone?: Phone): Promise<Row[]> {
  // `listOf` is not told which phone is meant, so the phone has to take its place first. For the
  // same reason views are fetched one after another.
  phone?.take();
  const lists = await Promise.all(
    kinds.map(async kind =>
      phone
        ? (await (listOf(kind) as AnyList).fetch({ sort: 'id' })).models.map(record => record.attributes)
        : server.records(kind).list({ sort: 'id', expand: 'submission_datas' }),
    ),
  );
  // Narrowed to what must agree. The ids belong to it: a record stored under two numbers would
  // show.
  return lists.flat().map(({ id, name, description, menu, parent_id, filename, session_id, _submission_datas: answers }) => ({
    id,
    name,
    description,
    menu,
    parent_id,
    filename,
    session_id,
    answers: answers?.map(({ id, page_tile_id, data }: Row) => ({ id, page_tile_id, data })),
  }));
}

const answersTwice = ({ answers = [] }: Row) => new Set(answers.map(({ page_tile_id }: Row) => page_tile_id)).size < answers.length;

/**
 * The menu text repeats which page a record points at, as a number or as the `cid` it had before.
 * With "in 12", `parent_id` must be 12. A `cid` for which the server holds a receipt should have
 * been replaced by the number, so finding one counts as lost; without a receipt, or with the page
 * deleted, there is nothing to compare.
 */
function hasLostItsPage({ menu, parent_id }: Row) {
  const named = menu?.slice('in '.length);
  const page = Number(named) || server.database.get('SELECT record FROM receipts WHERE cid = ?', [named ?? null])?.record;
  return page && !history.deleted.has(`Core.Page ${page}`) && (parent_id !== page || named !== String(page));
}

const noHistory = () => ({ texts: new Set<string>(), deleted: new Set<string>(), withdrawn: new Set<number>(), faults: [] as string[] });
let history = noHistory();

/** No text is typed twice in a run. One that the server gets twice was sent twice, or has undone what came after it. */
const watching = (kind: Kind): EntityRules => ({
  afterSave({ id, values, before }) {
    const written = texts[kind].map(field => values[field] !== before?.[field] && values[field]).filter(Boolean);
    const repeated = written.filter(text => history.texts.has(text));
    // A record that is brought back comes whole, but only for the sake of something new.
    const isBroughtBack = !before && history.deleted.has(`${kind} ${id}`);
    // A record brought back with ~3~ known and ~9~ new is in order; with both known it is a fault.
    // For other records one known text is enough.
    if (isBroughtBack ? repeated.length === written.length : repeated.length) history.faults.push(`${kind} ${id}: ${repeated} again`);
    for (const text of written) history.texts.add(text);
  },
  afterDelete: ({ id }) => void history.deleted.add(`${kind} ${id}`),
});

/** The same for answers; and none goes unless somebody has removed it, or its submission. */
const watchingAnswers: EntityRules = {
  afterSave({ values: { data, submission_id }, before }) {
    if (!data || data === before?.data) return;
    const isBroughtBack = !before && history.deleted.has(`Core.Submission ${submission_id}`);
    if (history.texts.has(data) && !isBroughtBack) history.faults.push(`answer ${data} again`);
    history.texts.add(data);
  },
  afterDelete({ data, page_tile_id, submission_id }) {
    // If the submission is gone too, its answers went with it, which is no loss.
    const isLeftBehind = server.records('Core.Submission').first({ id: submission_id });
    if (isLeftBehind && !history.withdrawn.has(page_tile_id)) history.faults.push(`answer ${data} is gone`);
  },
};

const { server } = testServer({
  // Tokens would not outlast the hours that a run takes.
  features: [
    { identify: () => ({ user: administrator }), entities: Object.fromEntries(kinds.map(kind => [kind, watching(kind)])) },
    { entities: { 'Core.SubmissionData': watchingAnswers } },
  ],
});
/**
 * `identify` above refers to this, so no request may come in before this line has run.
 */
const administrator: number = server.records('Core.User').first({ email: 'admin@example.com' })!.id;
const phones = [new Phone(await databaseInMemory(), 0), new Phone(await databaseInMemory(), 86_400_000)];
