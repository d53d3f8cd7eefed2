import type { AnyRecord } from '../data';
import type { Entity } from '../entity';
import { columnOf, columnsOf } from './columns';

/** What the records of one kind are called among choices. Of those that share a name, each says a little more. */
export class Naming {
  private readonly name;
  private readonly detail;
  private texts = new Map<unknown, string>();

  constructor(entity: Entity) {
    const { toldApartBy } = entity.admin || {};
    this.name = entity.display ? columnOf(entity, entity.display) : columnsOf(entity)[0];
    this.detail = toldApartBy ? columnOf(entity, toldApartBy) : undefined;
  }

  /** What the records must be fetched with. */
  get expand() {
    return [this.name, this.detail].flatMap(column => column?.expand ?? []);
  }

  learn(records: readonly AnyRecord[]) {
    const idAt = (at: number) => `#${records[at]!.id}`;
    const names = records.map(record => this.name?.text(record) || record.displayText);
    const detailed = tellApart(names, at => `(${this.detail?.text(records[at]!) || idAt(at)})`);
    const texts = tellApart(detailed, idAt);
    this.texts = new Map(records.map((record, at) => [record.id, texts[at]!]));
  }

  /** A record's name among the choices. Found by id: one that came with the edited record lacks what was expanded here. */
  readonly textOf = (record: AnyRecord) => this.texts.get(record.id) ?? record.displayText;
}

/** Adds a detail to each text that is there more than once. */
function tellApart(texts: readonly string[], detailAt: (at: number) => string) {
  const counts = new Map<string, number>();
  for (const text of texts) counts.set(text, (counts.get(text) ?? 0) + 1);
  return texts.map((text, at) => (counts.get(text) === 1 ? text : `${text} ${detailAt(at)}`));
}
