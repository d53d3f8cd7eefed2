import type { AnyRecord } from '../data';
import type { Entity } from '../entity';
import { fullNameOf, namingExpandOf, shortNameOf } from './columns';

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
    const named = tellApart(records.map(isBare ? record => fullNameOf(record) : shortNameOf), at => fullNameOf(records[at]!));
    const texts = withIds(named, records);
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

/** What is still called alike has its id as well. */
const withIds = (names: readonly string[], records: readonly AnyRecord[]) => tellApart(names, at => `${names[at]} #${records[at]!.id}`);

/** The full names of the rows of an administration's list. A row that nothing else tells from another one has its id as a `mark`, " #12", which ends its name. */
export function namesOf(records: readonly AnyRecord[], entity: Entity) {
  const names = records.map(record => fullNameOf(record, entity));
  const marked = withIds(names, records);
  return new Map(records.map((record, at) => [record, { name: marked[at]!, mark: marked[at]!.slice(names[at]!.length) }]));
}
