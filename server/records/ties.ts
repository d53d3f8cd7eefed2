import { entityOf, labelOf, mirrorOf, type Entity, type Relation } from '../../src/lib/entity';
import type { Row } from '../database';
import { isRecord } from '../http/requests';
import { Problem } from '../problem';
import { sql, tableOf } from '../sql';
import { covers, type Caller } from './caller';
import { pairsOf, pointsAt } from './pairs';
import { idsTiedTo } from './reader';
import { relationsTo, release } from './remover';
import type { Change, Fields } from './rules';
import { idOf, missing, rightsTo } from './stored';
import { keepOrder, mirror, tie, untie, type Side } from './tie-rows';
import { save, type Saving } from './writer';

/** The relations of one record that is being saved, and the related records that were sent with it. */
export class Ties {
  constructor(
    private readonly caller: Caller,
    private readonly entity: Entity,
    private readonly change: Change,
    private readonly rights: Fields,
    private readonly saving: Saving,
  ) {}

  /** The steps before the row is written: it needs the ids of what it points at, and the rules need to know what its lists hold. */
  prepare() {
    for (const relation of this.writable('one')) if (!relation.field.snapshot) this.prepareOne(relation);
    for (const relation of this.writable('many')) this.prepareList(relation);
  }

  /** The steps after the row is written: lists and the other side of a one-to-one need its id. */
  complete(id: number) {
    const { entity, change } = this;
    const lists = this.writable('many').filter(({ key }) => change.values[key]);
    // Two lists may show the same ties, as events and bookings do: each takes away only what it had, not what the other has just added.
    const former = lists.map(relation => new Set(change.before ? this.tiedTo(id, relation) : []));
    lists.forEach((relation, at) => this.saveList({ entity, id, relation }, former[at]!));
    for (const relation of entity.relations) if (relation.field.kind === 'one') this.completeOne({ entity, id, relation });
  }

  private prepareOne(relation: Relation) {
    const { key, held, field } = relation;
    const { values, before, sent } = this.change;
    const part = isRecord(sent[held]) ? sent[held] : undefined;
    if (part && this.mayChange(relation)) {
      const isNew = field.attached ? part.data : !part.id && !values[key];
      if (isNew) return this.makeOne(relation, part);
      if (part.id && values[key] === undefined) values[key] = idOf(part.id, entityOf(field.to));
    }
    if (values[key] && values[key] !== before?.[key]) this.refuseStrangers(relation, [values[key]]);
    if (part && field.owned && !field.attached) this.updateOne(relation, part);
  }

  private makeOne(relation: Relation, part: Row) {
    const { key, field } = relation;
    const isPart = field.attached || this.ownsWhole(relation);
    this.change.values[key] = under(key, () => save(this.caller, entityOf(field.to), part, undefined, { isPart }));
  }

  private updateOne(relation: Relation, part: Row) {
    const { key, field } = relation;
    const { values, before } = this.change;
    const tied = key in values ? values[key] : before?.[key];
    if (!tied || Number(part.id) !== tied) return;
    under(key, () => this.saveIfAllowed(entityOf(field.to), part, tied, { isPart: this.ownsWhole(relation) }));
  }

  private completeOne(side: Side) {
    const { key, field } = side.relation;
    const former = this.change.before?.[key] ?? null;
    const present = this.change.values[key];
    if (present === undefined || present === former) return;
    mirror(this.caller, side, former, present, !!this.saving.isPart);
    if (former && field.owned) release(this.caller, entityOf(field.to), former);
  }

  /** Takes a list's ids from the records that were sent in it. A new record counts as 0 until it is made. */
  private prepareList(relation: Relation) {
    const { key, field } = relation;
    const { values } = this.change;
    const parts = this.sentList(relation);
    if (!parts) return;
    if (field.owned || !values[key]?.length) values[key] = parts.map(({ id }) => id || 0);
  }

  private tiedTo(id: number, { key }: Relation) {
    return idsTiedTo(this.caller, this.entity, key, id);
  }

  private saveList(side: Side, former: ReadonlySet<number>) {
    const { relation, id } = side;
    const { key, field } = relation;
    const { values } = this.change;
    const tied = this.tiedTo(id, relation);
    const named: number[] = values[key].filter(Boolean).map((other: unknown) => idOf(other, entityOf(field.to)));

    this.refuseStrangers(relation, without(named, tied));
    const wanted = [...new Set([...this.saveListed(side, named), ...named])];
    values[key] = wanted;
    const leftOut = without(tied, wanted).filter(other => former.has(other));
    for (const other of this.removable(relation, leftOut)) untie(this.caller, side, other);
    for (const other of without(wanted, tied)) tie(this.caller, side, other);
    keepOrder(this.caller, side, wanted);
  }

  /** Makes the new records of a list and updates those that it names. Returns their ids, in the order in which they were sent. */
  private saveListed(side: Side, named: readonly number[]) {
    const { key, field } = side.relation;
    const isNamed = new Set(named);
    const saveOne = (part: Row) => {
      const isNew = field.attached ? part.data : !part.id;
      if (isNew) return this.makeListed(side, part);
      return isNamed.has(Number(part.id)) ? this.updateListed(side, part) : [];
    };
    return (this.sentList(side.relation) ?? []).flatMap((part, index) => under(`${key}.${index}`, () => saveOne(part)));
  }

  private makeListed(side: Side, part: Row) {
    const { to, attached, owned } = side.relation.field;
    return save(this.caller, entityOf(to), part, undefined, { isPart: attached || owned, fixed: pointerTo(side) });
  }

  private updateListed(side: Side, part: Row) {
    const { to, attached, owned } = side.relation.field;
    const id = Number(part.id);
    if (attached) {
      // A picture's link and default mark are stored on the picture, so other records that show it would change too.
      this.saveIfAllowed(entityOf(to), { link: part.link, _default: part._default }, id, { isPart: this.isOnlyHolder(side, id) });
    } else if (owned) {
      save(this.caller, entityOf(to), part, id, { isPart: true, fixed: pointerTo(side) });
    }
    return id;
  }

  /** Whole records are sent with all their parts. A part that the caller may not change is skipped, not refused. */
  private saveIfAllowed(target: Entity, part: Row, id: number, saving: Saving) {
    if (saving.isPart || rightsTo(this.caller, target, id)) save(this.caller, target, part, id, saving);
  }

  private isOnlyHolder({ entity, id, relation }: Side, other: number) {
    return relationsTo(entityOf(relation.field.to)).every(({ owner, key }) => {
      const holders = this.caller.database.column(sql`SELECT id FROM ${tableOf(owner)} WHERE ${pointsAt(owner, key, [other])}`);
      return holders.every(holder => owner === entity && holder === id);
    });
  }

  /** The caller was shown only the records that they may see, so leaving out the others does not remove them. */
  private removable(relation: Relation, leftOut: readonly number[]) {
    return relation.field.owned || relation.field.attached ? leftOut : this.visible(relation, leftOut);
  }

  /** Nobody ties a record to one that they may not see. One that could be changed through the tie must be theirs to change already. */
  private refuseStrangers(relation: Relation, ids: readonly number[]) {
    const { key, field } = relation;
    const target = entityOf(field.to);
    // Not by a Set: numbers can be chosen so that it compares each with all before it.
    const wanted = ids.toSorted((a, b) => a - b).filter((id, at, all) => id !== all[at - 1]);
    const isTakenOver = (field.owned && !field.attached) || mirrorOf(relation);
    const mayTie = (id: number) => !isTakenOver || rightsTo(this.caller, target, id) === 'all';
    const visible = this.visible(relation, wanted);
    if (visible.length < wanted.length) {
      const { message } = missing(target); // For others than those who may see it, it never was there.
      throw new Problem(this.caller.mayDoAnything ? 422 : 403, message, { errors: { [key]: message } });
    }
    if (!visible.every(mayTie)) this.caller.refuse('use', target);
  }

  private visible({ field }: Relation, ids: readonly number[]) {
    if (!ids.length) return [];
    const target = entityOf(field.to);
    const isSeen = field.kind === 'many' ? this.caller.findsListed(target) : this.caller.reads(target);
    return this.caller.database.column(sql`SELECT id FROM ${tableOf(target)} WHERE id IN ${ids} AND ${isSeen}`);
  }

  private writable(kind: 'one' | 'many') {
    return this.entity.relations.filter(({ key, field }) => field.kind === kind && !field.computed && !(key in (this.saving.fixed ?? {})));
  }

  /** The records that were sent in a list, if the caller may change that list. */
  private sentList(relation: Relation): Row[] | undefined {
    const list = this.change.sent[relation.held];
    if (!list || !this.mayChange(relation)) return;
    if (!Array.isArray(list) || !list.every(isRecord)) throw this.fault(relation.key, 'must be a list of records');
    return list;
  }

  private mayChange({ key }: Relation) {
    return covers(this.rights, [key]);
  }

  private ownsWhole({ field }: Relation) {
    return Boolean(field.owned) && this.rights === 'all';
  }

  private fault(key: string, says: string) {
    return new Problem(422, 'Please check your form.', { errors: { [key]: `${labelOf(this.entity, key)} ${says}` } });
  }
}

function without(ids: readonly number[], others: readonly number[]) {
  const leftOut = new Set(others);
  return ids.filter(id => !leftOut.has(id));
}

/** The field by which a listed record points at the list's owner, where the id stands in that record. */
function pointerTo({ entity, id, relation }: Side) {
  const { place, own } = pairsOf(entity, relation.key);
  return place === 'there' ? { [own]: id } : undefined;
}

/** Puts the path to a part in front of its errors, as in "member_id.email": a form finds the field by it. */
function under<T>(path: string, work: () => T) {
  try {
    return work();
  } catch (problem) {
    if (!(problem instanceof Problem)) throw problem;
    const errors = Object.entries(problem.details.errors ?? {}).map(([key, texts]) => [`${path}.${key}`, texts]);
    throw new Problem(problem.status, problem.message, { ...problem.details, errors: Object.fromEntries(errors) });
  }
}
