import { castId, compareIds, datetime, isSame, read, relationOf, textOf, type Field, type Id, type Relation, type Row } from '../entity';
import { Asker, valuesIn, type MakingOptions, type ValuesGiven } from './asker';
import { classOf } from './classes';
import { Emitter } from './events';
import type { AnyList } from './list';
import { movesBetween, withLaterMoves, type Move } from './moves';
import { circleGuard, isContentless, isList, type Relative } from './parts';
import type { AnyRecord } from './record';
import { moment } from './turns';

export interface SetOptions {
  silent?: boolean;
  fromServer?: boolean;
  /** When the save that these values answer was sent. What was changed here since then is kept. */
  sentAt?: number;
  /** The values are to be stored, also those that this record has already: the server may have others by now. */
  isMeant?: boolean;
}

interface Change {
  at: number;
  stored: unknown;
  /** The values that this person has seen or sent, beginning with `stored`. Copies share the list. There is none where code has handed the value to a save. */
  met?: unknown[];
}

/** What setting one key came to. "news": the key is as it was, but the server has said something new of the related records. */
type Outcome = 'changed' | 'news' | undefined;

let made = 0;
const merging = circleGuard();

/** Every record has these two, and no definition names them. */
const stamps: { [key: string]: Field } = { created: datetime(), modified: datetime() };

/** What a record holds: its values, and its relations twice, as ids and as records. */
export class Attributes extends Asker {
  attributes: Row;
  /** The lists that hold this record and pass on its events. Weak, or a shared record would keep alive every form that showed it. */
  lists?: readonly WeakRef<AnyList>[];
  /** The keys that were changed here since the server's last response, each with the moment of its change and the value that is stored. */
  declare protected changed?: Map<string, Change>;
  /** The records that were added to and removed from its lists since the server's last response. */
  declare protected moves?: readonly Move[];
  declare private isRelating?: boolean;
  declare private mark?: string;
  declare private before?: Row;

  /** With `fromServer` the row itself becomes the record's values: nothing is copied or converted before it is asked for. */
  constructor(given?: Row | null, options: SetOptions & MakingOptions = {}) {
    super();
    if (options.preventDestroy || options.allowAbortXhr) this.options = options;
    const { fromServer } = options;
    const values = given ?? {};
    this.attributes = fromServer ? values : {};
    if (fromServer) for (const key of this.entity.onlySent) if (key in values) delete values[key];
    if (!fromServer) this.set(values, { silent: true });
  }

  get id() {
    return castId(this.attributes.id) as Id | undefined;
  }
  /** A local id, which tells records apart that the server has not numbered yet. */
  get cid() {
    return (this.mark ??= `c${++made}`);
  }
  isNew() {
    return !this.id;
  }

  get(key: string): unknown {
    if (key === 'id') return this.id ?? null;
    const field = this.entity.fields[key];
    const value = this.attributes[key];
    // Under its held key, as callers from outside ask, a relation gives its record or list.
    if (!field) return (value && this.relationAt(key) ? this.related(key.slice(1)) : value) ?? null;
    if (value !== undefined) return read(field, value);
    const held = heldIn(this.attributes, key, field);
    return held ? idsOf(held) : field.initial;
  }

  /** The value as people read it; of a relation, what its records are called. */
  text(key: string): string {
    const field = this.entity.fields[key] ?? stamps[key];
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

  set(values: Row, options?: SetOptions): this;
  set(...given: ValuesGiven<SetOptions>) {
    const [values, options] = valuesIn(given);
    const before: Row = {};
    let hasNews = false;
    for (const key of this.keysOf(values)) {
      const last = this.get(key);
      const outcome = options.fromServer ? this.takeAnswered(key, values, options) : this.takeChanged(key, values, options);
      if (outcome === 'changed') before[key] = last;
      if (outcome === 'news') hasNews = true;
    }
    return this.announce(before, hasNews, options);
  }

  /** Whether any of its values was changed here after that moment. */
  wasChangedSince(then: number) {
    return [...(this.changed?.values() ?? [])].some(({ at }) => at >= then);
  }

  /** Removes a value. A list of ids becomes empty: undefined would mean that it was never loaded. */
  unset(key: string, options?: SetOptions) {
    return this.set({ [key]: this.entity.fields[key]?.kind === 'many' ? [] : null }, options);
  }

  /** Back to the values of a new record. */
  clear(options?: SetOptions) {
    const keys = Object.keys(this.attributes).map(key => this.relationAt(key)?.key ?? key);
    return this.set(Object.fromEntries(keys.map(key => [key, this.entity.initial[key]])), options);
  }

  /** Undoes the last change of these keys, or of all that are no relations. */
  reset(keys = Object.keys(this.before ?? {}).filter(key => !relationOf(this.entity, key))) {
    return this.set(Object.fromEntries(keys.map(key => [key, this.previous(key)])));
  }

  /** The related record or list, once a request has expanded it or a form has made it. */
  related(key: string): Relative | null {
    const relation = relationOf(this.entity, key);
    if (!relation) throw new Error(`${this.entity.name} has no relation "${key}"`);
    const held = heldIn(this.attributes, key, relation.field);
    if (!held || held instanceof Emitter) return (held as Relative) ?? null;
    return this.adopt(relation, relativeOf(relation, held, { fromServer: true }));
  }

  /** Takes the values of the same record in another place. Another record changes nothing. */
  merge(other: Row | Attributes, options?: SetOptions) {
    const values = other instanceof Attributes ? other.attributes : other;
    const isSameRecord = this.isNew() ? options?.fromServer : compareIds(this.id, values.id) || this.isNamed(values.cid);
    if (isSameRecord && other !== this) merging(this, () => this.set(values, options));
    return !!isSameRecord;
  }

  override trigger(name: string, ...details: unknown[]) {
    super.trigger(name, ...details);
    for (const list of this.lists ?? []) list.deref()?.trigger(name, ...details);
    return this;
  }

  /** Holds a related record or list, and keeps the relation's ids in step with it. */
  protected adopt<R extends Relative>(relation: Relation, relative: R): R {
    const { key, held } = relation;
    this.attributes[held] = relative;
    const isSettled = relative instanceof Attributes && !relative.isNew(); // A shared record need not know all who point at it.
    if (isSettled) return relative;
    let members = membersOf(relative);
    this.listenTo(relative, 'update reset change:id', () => {
      const last = members;
      members = membersOf(relative);
      if (this.attributes[held] !== relative || this.isRelating) return;
      this.noteMoves(key, last, this.attributes[key] ? this.get(key) : last.flatMap(({ id }) => id || []));
      this.set({ [key]: idsOf(relative) });
    });
    return relative;
  }

  protected movesOf(key: string, since = 0) {
    return this.moves?.filter(move => move.key === key && move.at >= since) ?? [];
  }

  /** The keys that these values set. A relation counts once, whether its ids are given, its records, or both. */
  private keysOf(values: Row) {
    return new Set(Object.keys(values).map(key => this.relationAt(key)?.key ?? key));
  }

  /** The relation with this key, or with this held key. */
  private relationAt(key: string) {
    return relationOf(this.entity, key.startsWith('_') ? key.slice(1) : key);
  }

  /** Whether this is "_" and the name of a value: a control keeps the chosen record there, for screens. It is not saved with this one. */
  protected isHeldBeside(key: string) {
    const { fields } = this.entity;
    return !(key in fields) && key.startsWith('_') && key.slice(1) in fields;
  }

  /** A record that was made on the device keeps its first id as `cid` when the server gives it a number. */
  private isNamed(cid: unknown) {
    return !!cid && (cid === this.id || cid === this.attributes.cid);
  }

  /** A value that was changed here. It is noted, so that it is sent, and so that no older answer undoes it. */
  private takeChanged(key: string, values: Row, options: SetOptions): Outcome {
    const relation = relationOf(this.entity, key);
    const lastMembers = relation?.field.kind === 'many' ? membersOf(this.related(key)) : undefined;
    const [last, lastStored, lastHeld] = [this.get(key), this.attributes[key], relation && this.attributes[relation.held]];
    this.store(key, values, options);
    if (lastMembers) this.noteMoves(key, lastMembers, last);

    // One new picture in the place of another is a change, although both have id 0.
    const isOtherRecord = relation && lastHeld !== this.attributes[relation.held] && !this.get(key);
    const isAsBefore = isSame(last, this.get(key)) && !isOtherRecord;
    if (isAsBefore && !options.isMeant) return;
    this.noteChange(key, lastMembers ? last : lastStored, options);
    return isAsBefore ? undefined : 'changed';
  }

  /** A value from the server. It wins, except over what was changed here while the save that it answers was under way. */
  private takeAnswered(key: string, values: Row, options: SetOptions): Outcome {
    if (this.entity.onlySent.includes(key)) return;
    const last = this.get(key);
    const isNewerHere = this.isNewerHere(key, options);
    const taken = isNewerHere ? this.keepingLaterMoves(key, values, options.sentAt!) : values;
    if (!taken) return;
    if (!isNewerHere) this.forgetChange(key);
    const hasNews = this.store(key, taken, options);
    if (!isSame(last, this.get(key))) return 'changed';
    return hasNews ? 'news' : undefined;
  }

  private isNewerHere(key: string, { sentAt }: SetOptions) {
    if (!sentAt) return false;
    return (
      (this.changed?.get(key)?.at ?? 0) >= sentAt || membersOf(this.attributes[`_${key}`]).some(member => member.wasChangedSince(sentAt))
    );
  }

  /** The response's list with the later changes laid over it: new records learn their ids only from there. Nothing for other values. */
  private keepingLaterMoves(key: string, values: Row, sentAt: number): Row | undefined {
    const held = `_${key}`;
    const [list, answered] = [this.attributes[held], values[held]];
    if (list?.models && answered) return { [held]: withLaterMoves([...answered], list.models, this.movesOf(key, sentAt), sentAt) };
  }

  private noteChange(key: string, lastStored: unknown, { isMeant }: SetOptions = {}) {
    if (this.isHeldBeside(key)) return;
    const { stored, met } = this.changed?.get(key) ?? { stored: lastStored, met: [lastStored] };
    (this.changed ??= new Map()).set(key, { at: moment(), stored, met: isMeant ? undefined : met });
  }

  private forgetChange(key: string) {
    this.changed?.delete(key);
    this.moves &&= this.moves.filter(move => move.key !== key);
  }

  private noteMoves(key: string, lastMembers: readonly AnyRecord[], lastIds: unknown) {
    const moves = movesBetween(key, lastMembers, membersOf(this.attributes[`_${key}`]));
    if (!moves.length) return;
    this.moves = [...(this.moves ?? []), ...moves];
    this.noteChange(key, lastIds);
  }

  /** Stores the value of one key. Returns whether the related records now look different. */
  private store(key: string, values: Row, options: SetOptions) {
    const relation = relationOf(this.entity, key);
    if (relation && relation.held in values) return this.storeRecords(relation, values, options);
    this.attributes[key] = values[key];
    if (relation) this.releaseUnlessNamed(relation);
    else if (values[key] == null && this.attributes[`_${key}`] instanceof Emitter) delete this.attributes[`_${key}`];
    return false;
  }

  /** Drops the held records once the ids name other ones. */
  private releaseUnlessNamed({ key, held, field }: Relation) {
    const present = this.attributes[held];
    if (present && !isSame(read(field, this.attributes[key]), idsOf(present))) this.release(held);
  }

  private storeRecords(relation: Relation, values: Row, options: SetOptions) {
    const given = heldIn(values, relation.key, relation.field);
    this.isRelating = true;
    const hasNews = this.hold(relation, given, options);
    this.isRelating = false;
    this.attributes[relation.key] = this.idsBeside(relation, values, given, options);
    return hasNews;
  }

  /** The ids to keep beside the held records. Given ids win for a record that the server does not show, and for a file's new version. */
  private idsBeside({ key, held, field }: Relation, values: Row, given: Row | null, { fromServer }: SetOptions) {
    const isUnfilled = field.attached && field.kind === 'one' && given && isContentless(given.attributes ?? given);
    if (isUnfilled && !fromServer && !(key in values) && this.attributes[key]) return this.attributes[key];
    const isNewVersion = values[key] && field.kind === 'one' && !given?.id;
    if (key in values && (fromServer || !given || isNewVersion)) return values[key];
    if (given) return idsOf(this.attributes[held]);
    return field.kind === 'one' ? null : [];
  }

  /** Holds the given records; one that is held already takes the new values. Returns whether they now look different. */
  private hold(relation: Relation, given: Row | Relative | null, options: SetOptions) {
    const present = this.attributes[relation.held];
    if (given === present) return false;
    // A record or list that a screen hands over is held itself: the screen goes on changing it.
    const givesValues = given && (options.fromServer || !(given instanceof Emitter));
    if (givesValues && present instanceof Emitter) {
      const { isMerged, hasChanged } = mergeInto(present as Relative, given, options);
      if (isMerged) return hasChanged;
    }
    this.replaceHeld(relation, given, options);
    return present ? present instanceof Emitter : !!given; // A row that never became a record is shown nowhere.
  }

  /** Rows from the server stay rows until somebody asks for them. */
  private replaceHeld(relation: Relation, given: Row | Relative | null, { fromServer }: SetOptions) {
    this.release(relation.held);
    if (!given) return;
    if (given instanceof Emitter) this.adopt(relation, given as Relative);
    else if (fromServer) this.attributes[relation.held] = given;
    else this.adopt(relation, relativeOf(relation, given, {}));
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

/** The record or list that is held beside a relation's ids. An operator's server may write "no record" as an empty list. */
function heldIn(values: Row, key: string, { kind }: Field) {
  const held = values[`_${key}`];
  return kind === 'one' && Array.isArray(held) ? null : held;
}

/** The records of a list; none of anything else. */
const membersOf = (held?: Row | null): readonly AnyRecord[] => held?.models ?? [];

/** The ids that a record, a list or their plain rows stand for. A single new record has id 0. */
function idsOf(held: Row): Id[] | Id {
  const members = held.models ?? held;
  return Array.isArray(members) ? members.map(({ id }) => castId(id)).filter(Boolean) : castId(members.id) || 0;
}
