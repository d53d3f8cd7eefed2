import { compareIds, isSame, read, relationOf, textOf, type Entity, type Id, type Relation, type Row } from '../entity';
import { classOf } from './classes';
import { Emitter } from './events';
import type { AnyList } from './list';
import { isList, namesOf, recordsIn, type Relative } from './parts';
import { moment } from './turns';

export interface SetOptions {
  silent?: boolean;
  fromServer?: boolean;
  /** The values answer a save of that moment: what was changed here since then is left as it is. */
  sentAt?: number;
}

let made = 0;

/** What a record holds: its values, and its relations twice, as ids and as records. */
export class Attributes extends Emitter {
  declare readonly entity: Entity; // On the prototype of each entity's class.
  attributes: Row;
  /** The lists it stands in: they hear all that it says. Weakly, or a shared record would keep every form that ever showed it. */
  lists?: readonly WeakRef<AnyList>[];
  /** The keys that were changed here since the server last spoke, each with the moment. */
  declare protected changed?: Map<string, number>;
  declare private isRelating?: boolean;
  declare private mark?: string;
  declare private before?: Row;

  /** A row from the server becomes the record as it is: nothing is copied, or looked at before it is asked for. */
  constructor(values: Row = {}, { fromServer = false }: SetOptions = {}) {
    super();
    this.attributes = fromServer ? values : {};
    if (!fromServer) this.set(values, { silent: true });
  }

  get id() {
    return this.attributes.id as Id | undefined;
  }
  /** Tells records apart that have no id yet. */
  get cid() {
    return (this.mark ??= `c${++made}`);
  }
  isNew() {
    return !this.id;
  }

  get(key: string): unknown {
    const field = this.entity.fields[key];
    const value = this.attributes[key];
    if (!field) return value ?? null;
    if (value !== undefined) return read(field, value);
    const held = this.attributes[`_${key}`];
    return held ? idsOf(held) : field.initial;
  }

  /** The value as people read it; of a relation, what its records are called. */
  text(key: string): string {
    const field = this.entity.fields[key];
    if (field?.kind !== 'one' && field?.kind !== 'many') return textOf(field, this.get(key));
    const relative = this.related(key) ?? [];
    return (relative instanceof Attributes ? [relative] : [...relative]).map(record => record.displayText).join(', ');
  }

  /** What this record is called in lists and choices. */
  get displayText() {
    const { display, label } = this.entity;
    return (display && this.text(display)) || `${label} ${this.id ?? ''}`.trim();
  }

  /** The value before the last change. */
  previous(key: string) {
    return this.before && key in this.before ? this.before[key] : this.get(key);
  }

  set(values: Row, options: SetOptions = {}): this {
    const before: Row = {};
    let hasNews = false;
    for (const given of Object.keys(values)) {
      const relation = this.relationAt(given);
      const key = relation?.key ?? given;
      if (relation && given === key && relation.held in values) continue; // The two are taken together.
      if (this.isNewerHere(key, options)) continue;

      const [last, lastHeld] = [this.get(key), relation && this.attributes[relation.held]];
      const lastNames = relation && !options.fromServer ? namesOf(relation, lastHeld) : undefined;
      if (!relation) this.attributes[key] = values[key];
      else if (this.relate(relation, values, options)) hasNews = true;
      if (relation && lastNames) this.noteRemoved(relation, lastNames);

      // One new picture in the place of another is a change, although both have id 0.
      const isOtherRecord = relation && !options.fromServer && lastHeld !== this.attributes[relation.held] && !this.get(key);
      if (options.fromServer) this.changed?.delete(key);
      if (isSame(last, this.get(key)) && !isOtherRecord) continue;
      before[key] = last;
      if (!options.fromServer) (this.changed ??= new Map()).set(key, moment());
    }
    return this.announce(before, hasNews, options);
  }

  /** A list of ids becomes empty: undefined would mean that it was never loaded. */
  unset(key: string, options?: SetOptions) {
    return this.set({ [key]: this.entity.fields[key]?.kind === 'many' ? [] : null }, options);
  }

  /** Back to the values of a new record. */
  clear(options?: SetOptions) {
    const keys = Object.keys(this.attributes).map(key => this.relationAt(key)?.key ?? key);
    return this.set(Object.fromEntries(keys.map(key => [key, undefined])), options);
  }

  /** Undoes the last change of these keys, or of all that are no relations. */
  reset(keys = Object.keys(this.before ?? {}).filter(key => !relationOf(this.entity, key))) {
    return this.set(Object.fromEntries(keys.map(key => [key, this.previous(key)])));
  }

  /** The related record or list, once a request has expanded it or a form has made it. */
  related(key: string): Relative | null {
    const relation = relationOf(this.entity, key);
    if (!relation) throw new Error(`${this.entity.name} has no relation "${key}"`);
    const held = this.attributes[relation.held];
    if (!held || held instanceof Emitter) return (held as Relative) ?? null;
    return this.adopt(relation, relativeOf(relation, held, { fromServer: true }));
  }

  /** Takes the values of the same record in another place. Another record changes nothing. */
  merge(other: Row | Attributes, options?: SetOptions) {
    const values = other instanceof Attributes ? other.attributes : other;
    // A record that was made on the device keeps its first id as `cid` when the server gives it a number.
    const isSameRecord = this.isNew() ? options?.fromServer : compareIds(this.id, values.id) || this.id === values.cid;
    if (isSameRecord && other !== this) this.set(values, options);
    return !!isSameRecord;
  }

  override trigger(name: string, ...details: unknown[]) {
    super.trigger(name, ...details);
    for (const list of this.lists ?? []) list.deref()?.trigger(name, ...details);
    return this;
  }

  /** From now on the ids follow what is held. */
  protected adopt<R extends Relative>(relation: Relation, relative: R): R {
    const { key, held } = relation;
    this.attributes[held] = relative;
    const isSettled = relative instanceof Attributes && !relative.isNew(); // A shared record need not know all who point at it.
    if (isSettled) return relative;
    let members = recordsIn(relative);
    this.listenTo(relative, 'update reset change:id', () => {
      const lastNames = namesOf(relation, members);
      members = recordsIn(relative);
      if (this.attributes[held] !== relative || this.isRelating) return;
      this.noteRemoved(relation, lastNames);
      this.set({ [key]: idsOf(relative) });
    });
    return relative;
  }

  private noteRemoved(relation: Relation, lastNames: readonly string[]) {
    const names = lastNames.length ? namesOf(relation, this.attributes[relation.held]) : [];
    if (lastNames.some(name => !names.includes(name))) (this.changed ??= new Map()).set(relation.key, moment());
  }

  /** By either of its keys. */
  private relationAt(key: string) {
    return relationOf(this.entity, key.startsWith('_') ? key.slice(1) : key);
  }

  private isNewerHere(key: string, { sentAt }: SetOptions) {
    if (!sentAt || (this.changed?.get(key) ?? 0) < sentAt) return false;
    // New records in a list learn their ids only from the answer; without them they would be stored again.
    const held = this.attributes[`_${key}`];
    return !held?.models?.some((record: Attributes) => record.isNew());
  }

  /** Answers whether the server has said something new of the related records themselves. */
  private relate(relation: Relation, values: Row, options: SetOptions) {
    const { key, held, field } = relation;
    if (!(held in values)) {
      this.attributes[key] = values[key];
      const stillHeld = this.attributes[held];
      if (stillHeld && !isSame(read(field, values[key]), idsOf(stillHeld))) this.release(held);
      return false;
    }
    this.isRelating = true;
    const hasNews = this.hold(relation, values[held], options);
    this.isRelating = false;
    // The server names an id also where it does not show the record, and a new version of a file stands under the old one's id.
    const isNewVersion = values[key] && field.kind === 'one' && !values[held]?.id;
    const isIdGiven = key in values && (options.fromServer || !values[held] || isNewVersion);
    const none = field.kind === 'one' ? null : [];
    this.attributes[key] = isIdGiven ? values[key] : values[held] ? idsOf(this.attributes[held]) : none;
    return hasNews && !!options.fromServer;
  }

  /** Who is held already stays the same one and takes the new values. Answers whether there is something else to show now. */
  private hold(relation: Relation, given: Row | Relative | null, options: SetOptions) {
    const present = this.attributes[relation.held];
    if (given === present) return false;
    if (given && present instanceof Emitter && (options.fromServer || !(given instanceof Emitter))) {
      const { isMerged, hasChanged } = mergeInto(present as Relative, given, options);
      if (isMerged) return hasChanged;
    }
    this.release(relation.held);
    if (given instanceof Emitter) this.adopt(relation, given as Relative);
    else if (given && options.fromServer) this.attributes[relation.held] = given;
    else if (given) this.adopt(relation, relativeOf(relation, given, {}));
    return present ? present instanceof Emitter : !!given; // A row that never became a record is shown nowhere.
  }

  private release(held: string) {
    if (this.attributes[held] instanceof Emitter) this.stopListening(this.attributes[held]);
    delete this.attributes[held];
  }

  private announce(before: Row, hasNews: boolean, { silent }: SetOptions) {
    const keys = Object.keys(before);
    if (keys.length) this.before = before;
    if (silent || !(keys.length || hasNews)) return this;
    for (const key of keys) this.trigger(`change:${key}`, this, this.get(key));
    return this.trigger('change', this);
  }
}

function mergeInto(relative: Relative, given: Row, options: SetOptions) {
  let hasChanged = false;
  const note = () => {
    hasChanged = true;
  };
  relative.on('change', note);
  const isMerged = isList(relative) ? relative.merge(given as Row[], options) : relative.merge(given, options);
  relative.off('change', note);
  return { isMerged, hasChanged };
}

const relativeOf = ({ field }: Relation, rows: Row, options: SetOptions): Relative =>
  new (classOf(field.to, field.kind === 'one' ? 'Record' : 'Collection'))(rows, options);

/** The ids that a record, a list or their plain rows stand for. A single new record has id 0. */
function idsOf(held: Row): Id[] | Id {
  const members = held.models ?? held;
  return Array.isArray(members) ? members.map(({ id }) => id).filter(Boolean) : members.id || 0;
}
