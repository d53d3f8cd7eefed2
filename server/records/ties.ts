import { entityOf, labelOf, type Entity, type Relation } from '../../src/lib/entity';
import type { Row } from '../database';
import { isRecord } from '../http/requests';
import { Problem } from '../problem';
import { column, raw, sql, tableOf } from '../sql';
import { covers, type Caller } from './caller';
import { charge } from './limits';
import { mirrorOf, pairsOf, pointsAt } from './pairs';
import { tiesOf } from './reader';
import { erase, relationsTo, release } from './remover';
import type { Change, Fields } from './rules';
import { idOf, insertPair, rightsTo, storedRow, updateRow } from './stored';
import { save } from './writer';

/** The relations of one record that is being saved, and the records that came along with it. */
export class Ties {
  constructor(
    private readonly caller: Caller,
    private readonly entity: Entity,
    private readonly change: Change,
    private readonly rights: Fields,
    private readonly fixed: Row = {},
  ) {}

  /** Before the row is written: it needs the ids of what it points at, and the rules need to know what its lists hold. */
  prepare() {
    const { values, sent } = this.change;
    for (const relation of this.relations('one')) this.prepareOne(relation);
    for (const { key, held, field } of this.relations('many')) {
      if (!sent[held] || !covers(this.rights, [key])) continue;
      if (!Array.isArray(sent[held]) || !sent[held].every(isRecord)) throw this.fault(key, 'must be a list of records');
      if (field.owned) charge(this.caller, 'parts', sent[held].length);
      if (field.owned || !values[key]?.length) values[key] = sent[held].map(({ id }) => id || 0);
    }
  }

  /** After it: lists and the other side of a one-to-one need its id. */
  complete(id: number) {
    const { values, before } = this.change;
    for (const relation of this.relations('many')) if (values[relation.key]) this.saveList(relation, id);
    for (const relation of this.entity.relations) {
      const [former, present] = [before?.[relation.key] ?? null, values[relation.key]];
      if (relation.field.kind !== 'one' || present === undefined || present === former) continue;
      this.mirror(relation, id, former, present);
      if (former && relation.field.owned) release(this.caller, entityOf(relation.field.to), former);
    }
  }

  private relations(kind: 'one' | 'many') {
    return this.entity.relations.filter(({ key, field }) => field.kind === kind && !field.computed && !(key in this.fixed));
  }

  private prepareOne(relation: Relation) {
    const { key, held, field } = relation;
    if (field.snapshot) return;
    const { values, before, sent } = this.change;
    const [target, part] = [entityOf(field.to), isRecord(sent[held]) ? sent[held] : undefined];
    if (part && covers(this.rights, [key])) {
      const isNew = field.attached ? part.data : !part.id && !values[key];
      const isPart = field.attached || this.ownsWhole(relation);
      if (isNew) return void (values[key] = under(key, () => save(this.caller, target, part, undefined, { isPart })));
      if (part.id && values[key] === undefined) values[key] = idOf(part.id, target);
    }
    if (values[key] && values[key] !== before?.[key]) this.refuseStrangers(relation, [values[key]]);
    const tied = key in values ? values[key] : before?.[key];
    const isOurs = part && field.owned && !field.attached && tied && Number(part.id) === tied;
    if (isOurs) under(key, () => this.savePart(target, part, tied, this.ownsWhole(relation)));
  }

  /** What comes along unasked, as parts do with a whole record, is left as it is where the caller has no right to it. */
  private savePart(target: Entity, part: Row, id: number, isPart: boolean, fixed?: Row) {
    if (isPart || rightsTo(this.caller, target, id)) save(this.caller, target, part, id, { isPart, fixed });
  }

  /** What a picture says of its place in a list stands on the picture, so it is this record's to say only while no other shows it. */
  private isShownOnlyBy(id: number, target: Entity, picture: number) {
    return relationsTo(target).every(({ owner, key }) => {
      const holders = this.caller.database.column(sql`SELECT id FROM ${tableOf(owner)} WHERE ${pointsAt(owner, key, [picture])}`);
      return holders.every(holder => owner === this.entity && holder === id);
    });
  }

  private saveList(relation: Relation, id: number) {
    const { key, held, field } = relation;
    const { values, sent } = this.change;
    const [target, { place, own }] = [entityOf(field.to), pairsOf(this.entity, key)];
    const parts: Row[] = sent[held] && covers(this.rights, [key]) ? sent[held] : [];
    const fixed = place === 'there' ? { [own]: id } : undefined;
    const tied = tiesOf(this.caller, this.entity, key, [id]).map(([, other]) => other!);

    const named: number[] = values[key].filter(Boolean).map((other: unknown) => idOf(other, target));
    this.refuseStrangers(
      relation,
      named.filter(other => !tied.includes(other)),
    );
    const ofParts = parts.flatMap((part, index) =>
      under(`${key}.${index}`, () => {
        const isNew = field.attached ? part.data : !part.id;
        if (isNew) return [save(this.caller, target, part, undefined, { isPart: field.attached || field.owned, fixed })];
        const other = Number(part.id);
        if (!named.includes(other)) return [];
        if (field.attached)
          this.savePart(target, { link: part.link, _default: part._default }, other, this.isShownOnlyBy(id, target, other));
        else if (field.owned) this.savePart(target, part, other, true, fixed);
        return [other];
      }),
    );
    const wanted = (values[key] = [...new Set([...ofParts, ...named])]);

    // The caller was shown only the records that they may see, so leaving out the others says nothing.
    const leftOut = tied.filter(other => !wanted.includes(other));
    for (const other of field.owned || field.attached ? leftOut : this.seen(relation, leftOut)) this.untie(relation, id, other);
    for (const other of wanted) if (!tied.includes(other)) this.tie(relation, id, other);
    this.keepOrder(key, id, wanted);
  }

  private tie({ key, field }: Relation, id: number, other: number) {
    const [pairs, target, { database }] = [pairsOf(this.entity, key), entityOf(field.to), this.caller];
    if (pairs.place === 'through') {
      save(this.caller, entityOf(field.through!), {}, undefined, { isPart: true, fixed: { [pairs.own]: id, [pairs.other]: other } });
    } else if (pairs.place === 'between') {
      insertPair(database, pairs, id, other);
    } else if (storedRow(database, target, other)![pairs.own] !== id) {
      this.repoint(target, other, pairs.own, id);
    }
  }

  private untie({ key, field }: Relation, id: number, other: number) {
    const [pairs, target] = [pairsOf(this.entity, key), entityOf(field.to)];
    const rows = sql`FROM ${raw(pairs.table)} WHERE ${column(pairs.own)} = ${id} AND ${column(pairs.other)} = ${other}`;
    if (pairs.place === 'through') {
      for (const pair of this.caller.database.column(sql`SELECT id ${rows}`)) erase(this.caller, entityOf(field.through!), pair);
    } else if (pairs.place === 'between') {
      this.caller.database.run(sql`DELETE ${rows}`);
      if (field.owned) release(this.caller, target, other);
    } else if (field.owned && !this.caller.server.rulesOf(target).outlivesOwner) erase(this.caller, target, other);
    else this.repoint(target, other, pairs.own, null);
  }

  /** The id stands in the other record, so this changes that record: by its rights, rules and hooks. */
  private repoint(target: Entity, other: number, key: string, id: number | null) {
    if (!covers(rightsTo(this.caller, target, other) ?? [], [key])) this.caller.refuse('change', target);
    save(this.caller, target, {}, other, { fixed: { [key]: id } });
  }

  private keepOrder(key: string, id: number, wanted: readonly number[]) {
    const { table, own, other, position } = pairsOf(this.entity, key);
    if (position)
      wanted.forEach((one, index) =>
        this.caller.database.run(
          sql`UPDATE ${raw(table)} SET ${column(position)} = ${index} WHERE ${column(own)} = ${id} AND ${column(other)} = ${one}`,
        ),
      );
  }

  private mirror(relation: Relation, id: number, former: number | null, present: number | null) {
    const [far, target, { database }] = [mirrorOf(relation), entityOf(relation.field.to), this.caller];
    if (!far) return;
    if (former) updateRow(database, target, former, { [far]: null });
    if (!present) return;
    const rivals = database.column(sql`SELECT id FROM ${tableOf(this.entity)} WHERE ${column(relation.key)} = ${present} AND id != ${id}`);
    for (const rival of rivals) updateRow(database, this.entity, rival, { [relation.key]: null });
    updateRow(database, target, present, { [far]: id });
  }

  /** Nobody ties a record to one that they may not see. One that could be changed through the tie must be theirs to change already. */
  private refuseStrangers(relation: Relation, ids: readonly number[]) {
    const [target, wanted] = [entityOf(relation.field.to), [...new Set(ids)]];
    const isTakenOver = (relation.field.owned && !relation.field.attached) || mirrorOf(relation);
    const seen = this.seen(relation, wanted);
    if (seen.length === wanted.length && !(isTakenOver && seen.some(id => rightsTo(this.caller, target, id) !== 'all'))) return;
    if (this.caller.mayDoAnything) throw this.fault(relation.key, 'is not there. It may have been deleted');
    this.caller.refuse('use', target);
  }

  private seen({ field }: Relation, ids: readonly number[]) {
    if (!ids.length) return [];
    const target = entityOf(field.to);
    const isSeen = field.kind === 'many' ? this.caller.findsListed(target) : this.caller.reads(target);
    return this.caller.database.column(sql`SELECT id FROM ${tableOf(target)} WHERE id IN ${ids} AND ${isSeen}`);
  }

  private ownsWhole({ field }: Relation) {
    return Boolean(field.owned) && this.rights === 'all';
  }

  private fault(key: string, says: string) {
    return new Problem(422, 'Please check your form.', { errors: { [key]: `${labelOf(this.entity, key)} ${says}` } });
  }
}

/** A form finds the field of a part by the way to it: "member_id.email". */
function under<T>(path: string, work: () => T) {
  try {
    return work();
  } catch (problem) {
    if (!(problem instanceof Problem)) throw problem;
    const errors = Object.entries(problem.details.errors ?? {}).map(([key, texts]) => [`${path}.${key}`, texts]);
    throw new Problem(problem.status, problem.message, { ...problem.details, errors: Object.fromEntries(errors) });
  }
}
