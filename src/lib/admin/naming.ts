import type { AnyRecord } from '../data';
import type { Entity } from '../entity';
import { detailsOf, fullNameOf, namingExpandOf, shortNameOf, type Column } from './columns';

/** What the records of one kind are called among choices. Those that share a name have their full name. */
export class Naming {
  private texts = new Map<unknown, string>();

  constructor(private readonly entity: Entity) {}

  /** What the records must be fetched with. */
  get expand() {
    return namingExpandOf(this.entity);
  }

  learn(records: readonly AnyRecord[]) {
    const { display, fields } = this.entity;
    const isBare = !!display && ['number', 'date'].includes(fields[display]!.kind); // "118" or "05-03-2027" alone names nothing.
    const full = fullNamesOf(records, this.entity);
    const named = isBare ? full : tellApart(records.map(shortNameOf), at => full[at]!);
    const texts = withIds(named, idsOf(records));
    this.texts = new Map(records.map((record, at) => [record.id, texts[at]!]));
  }

  /** A record's name among the choices. Found by id: one that came with the edited record lacks what was expanded here. */
  readonly textOf = (record: AnyRecord) => this.texts.get(record.id) ?? record.displayText;
}

/** Says each text that is there more than once in another way. */
function tellApart(texts: readonly string[], otherwise: (at: number) => string) {
  const counts = new Map<string, number>();
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1);
  return texts.map((text, at) => (counts.get(text) === 1 ? text : otherwise(at)));
}

/** What is still called alike has its id as well. An id alone would name nothing. */
const withIds = (names: readonly string[], ids: readonly unknown[]) =>
  tellApart(names, at => (names[at] ? `${names[at]} #${ids[at]}` : ''));
const idsOf = (records: readonly AnyRecord[]) => records.map(({ id }) => id);

/** What a column says of each row. Other records that it names alike have their ids: each version of a document has its own "Skip to Signature". */
export function cellsOf({ names: key, text }: Column, records: readonly AnyRecord[]) {
  const texts = records.map(text);
  if (!key) return texts;
  const ids = records.map(record => String(record.get(key)));
  const named = new Map(ids.map((id, at) => [id, texts[at]!]));
  const marked = withIds([...named.values()], [...named.keys()]);
  const told = new Map([...named.keys()].map((id, at) => [id, marked[at]!]));
  return ids.map(id => told.get(id)!);
}

function fullNamesOf(records: readonly AnyRecord[], entity: Entity) {
  const details = detailsOf(entity).map(column => cellsOf(column, records));
  const detailsAt = (at: number) => details.map(texts => texts[at]!);
  return records.map((record, at) => fullNameOf(record, detailsAt(at)));
}

/** The full names of the rows of an administration's list. A row that nothing else tells from another one has its id as a `mark`, " #12", which ends its name. */
export function namesOf(records: readonly AnyRecord[], entity: Entity) {
  const names = fullNamesOf(records, entity);
  const marked = withIds(names, idsOf(records));
  return new Map(records.map((record, at) => [record, { name: marked[at]!, mark: marked[at]!.slice(names[at]!.length) }]));
}
