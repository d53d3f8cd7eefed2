import { isSame, labelOf, type Entity, type Errors, type Field } from '../../src/lib/entity';
import type { Row } from '../database';
import { Problem } from '../problem';
import type { Server } from '../server';
import type { Caller } from './caller';
import { columnsOf } from './fields';
import type { Change } from './rules';

/** The work that one request may cause. The server does one thing at a time, so everybody else waits for it. */
const limits = {
  saves: { most: 500, refusal: 'A list may save at most 500 records at once.' },
  searches: { most: 8, refusal: 'This asks for too much at once. Please leave some of the search out.' },
  changes: { most: 2000, refusal: 'A device may send at most 2,000 changes at once.' },
  parts: { most: 2000, refusal: 'A request may save at most 2,000 related records.' },
  ties: { most: 10_000, refusal: 'A request may add at most 10,000 records to lists.' },
  deletions: {
    most: 7000,
    refusal: 'A request may delete at most 7,000 records, with all that belongs to them. Please delete fewer at once.',
  },
  deletedCharacters: { most: 70_000_000, refusal: 'These records hold too much text to be deleted at once. Please delete fewer.' },
  workflowMoves: { most: 200, refusal: 'A request may start or move at most 200 workflows.' },
  files: { most: 200, refusal: 'A request may bring at most 200 files.' },
  passwords: { most: 3, refusal: 'A request may set at most 3 passwords.' },
  readAnswers: { most: 20_000, refusal: 'These submissions hold too many answers to be read at once.' },
  escapedMarks: { most: 2_000_000, refusal: 'These answers are too long to be shown as markup.' },
  storedCharacters: { most: 1_000_000, refusal: 'This text is too long. A request may store at most a million characters.' },
  exportedCells: { most: 1_000_000, refusal: 'These submissions answer too many different questions for one table. Please export fewer.' },
  exportedCharacters: { most: 20_000_000, refusal: 'These answers are too long for one table. Please export fewer submissions.' },
  announcements: { most: 2, refusal: 'A request may announce at most 2 posts or events.' },
  letters: { most: 10, refusal: 'A request may send at most 10 letters.' },
  callsForHelp: { most: 1, refusal: 'A request may call for help only once.' },
  answeredCharacters: { most: 10_000_000, refusal: 'The saved records are too large to be sent back. Please save fewer at once.' },
  repeatedCharacters: { most: 50_000_000, refusal: 'This expand repeats the same records too often. Please expand fewer lists.' },
};

const spent = new WeakMap<Caller, { [Kind in keyof typeof limits]?: number }>();

/** Counts work against the request's limit, and refuses the request beyond it. The server's own work has none. */
export function charge(caller: Caller, kind: keyof typeof limits, amount = 1) {
  if (!caller.isRequest) return;
  const total = (spent.get(caller)?.[kind] ?? 0) + amount;
  if (total > limits[kind].most) throw new Problem(413, limits[kind].refusal);
  spent.set(caller, { ...spent.get(caller), [kind]: total });
}

/** For work that may have to be tried again: the function takes back what was counted since. */
export function countedSince(caller: Caller) {
  const before = spent.get(caller) ?? {};
  return () => spent.set(caller, before);
}

/** Asked before the rules read a text, as JSON for example. One that is so long could not be stored anyway. */
export function refuseLongTexts(caller: Caller, entity: Entity, values: Row) {
  const { most, refusal } = limits.storedCharacters;
  if (caller.isRequest && columnsOf(entity).some(key => typeof values[key] === 'string' && values[key].length > most))
    throw new Problem(413, refusal);
}

/** Counts the new texts and JSON of a row that is about to be stored. Lists of long ones could not be answered any more. */
export function chargeTexts(caller: Caller, entity: Entity, { values, before }: Change) {
  if (!caller.isRequest) return;
  const stored = columnsOf(entity).flatMap(key => (isSame(values[key] ?? null, before?.[key] ?? null) ? [] : [values[key]]));
  const characters = stored.reduce((sum: number, value) => sum + lengthOf(value), 0);
  charge(caller, 'storedCharacters', characters);
  chargeHour(caller, characters);
}

/** All that was ever stored is searched, sorted and sent. Nobody types, or pastes, half as much. */
const mostAnHour = 10_000_000;
const hours = new WeakMap<Server, { hour: number; stored: Map<number | undefined, number> }>();

function chargeHour({ server, person }: Caller, characters: number) {
  const hour = Math.floor(Date.now() / 3_600_000);
  if (hours.get(server)?.hour !== hour) hours.set(server, { hour, stored: new Map() });
  const { stored } = hours.get(server)!;
  const total = () => (stored.get(person?.user) ?? 0) + characters;
  if (total() > mostAnHour) throw new Problem(429, 'You have stored a great deal of text within an hour. Please go on later.');
  server.database.after('commit', () => stored.set(person?.user, total()));
}

/** What an answer holds of a drawing or a signature, its strokes and its picture, counts a thirtieth: it may be as large as a photo. */
const isDrawn = (key: string, value: unknown): value is string => (key === 'json' || key === 'toUrl') && typeof value === 'string';

/** Reading a value of JSON takes as long as reading so many characters, however short it is. */
const perValue = 50;

function lengthOf(value: unknown): number {
  if (typeof value === 'string') return JSON.stringify(value).length; // A control character is sent as six.
  if (!value || typeof value !== 'object') return 0;
  let values = 0;
  const shortened = (key: string, inner: unknown) => {
    values++;
    return isDrawn(key, inner) ? inner.slice(0, Buffer.byteLength(inner) / 30) : inner;
  };
  return JSON.stringify(value, shortened).length + values * perValue;
}

/** The most characters of a one-line text whose definition names no length. People search such lines. */
const longestLine = 2000;

export function overlongLines(entity: Entity, values: Row): Errors {
  const overlong = Object.entries(entity.fields).filter(
    ([key, field]) => isOneLine(field) && !field.length && values[key]?.length > longestLine,
  );
  return Object.fromEntries(overlong.map(([key]) => [key, `${labelOf(entity, key)} must be at most ${longestLine} characters`]));
}

export const isOneLine = ({ kind, control = 'TextField', transient, secret }: Field) =>
  kind === 'text' && (secret || (!transient && control === 'TextField'));
