import { Emitter, type AnyRecord, type ListOf } from '../../data';

/** The same record may come from the server twice, as two objects. */
export const identityOf = (record: AnyRecord) => String(record.id || record.cid);

/** Which records are selected, whether or not their rows are drawn. It says "change". */
export class Selection<R extends AnyRecord> extends Emitter {
  private selected = new Map<string, R>();

  constructor(private readonly shared?: ListOf<R>) {
    super();
    if (shared) this.listenTo(shared, 'update reset', this.follow);
    this.follow();
  }

  get size() {
    return this.selected.size;
  }
  has(record: R) {
    return this.size > 0 && this.selected.has(identityOf(record));
  }

  /** For a check box that stands for many. */
  stateOf(records: readonly R[]) {
    const count = this.size && records.filter(record => this.has(record)).length;
    return count === 0 ? 'none' : count === records.length ? 'all' : 'some';
  }

  set(records: readonly R[], isSelected: boolean) {
    for (const record of records) {
      if (!isSelected) this.selected.delete(identityOf(record));
      else if (!this.has(record)) this.selected.set(identityOf(record), record);
    }
    if (this.shared) this.shared.set([...this.selected.values()]);
    else this.trigger('change');
  }

  private follow() {
    this.selected = new Map(this.shared?.models.map(record => [identityOf(record), record]));
    this.trigger('change');
  }
}
