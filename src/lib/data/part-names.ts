import { counterpartOf, entityOf, generateUuid, isUuid, type Entity, type Row } from '../entity';
import type { AnyRecord } from './record';

/** Gives a new record a `cid`. A server that knows it makes one record, also when that is sent again because its response was lost. */
export function madeOnce<Record extends AnyRecord>(record: Record) {
  record.attributes.cid = generateUuid();
  return record;
}

/** A record as it goes to the server: the `cid`s of the parts in its lists mean something only here. */
export function withoutPartNames(entity: Entity, row: Row): Row {
  const sent = { ...row };
  for (const { held, field } of entity.relations.filter(relation => row[relation.held])) {
    const inner = (part: Row) => withoutPartNames(entityOf(field.to), part);
    const unnamed = (part: Row) => inner(isUuid(part.cid) ? { ...part, cid: undefined } : part);
    sent[held] = Array.isArray(row[held]) ? row[held].map(unnamed) : inner(row[held]);
  }
  return sent;
}

/** Writes the `cid`s of the parts that were sent into the answer, so that each learns its id. No server has to repeat them. */
export function nameAnsweredParts(entity: Entity, sent: Row, answer: Row) {
  for (const { held, field } of entity.relations.filter(relation => sent[relation.held] && answer[relation.held])) {
    const isList = Array.isArray(sent[held]) && Array.isArray(answer[held]);
    const pairs: Pair[] = isList ? pairsOf(sent[held], answer[held], field.onePer) : [[sent[held], answer[held]]];
    for (const [part, answered] of pairs) {
      if (isList && part.cid) answered.cid = part.cid;
      nameAnsweredParts(entityOf(field.to), part, answered);
    }
  }
}

type Pair = readonly [sent: Row, answered: Row];

/** New parts that nothing else tells apart were numbered in the order in which they were sent. */
function pairsOf(sent: readonly Row[], answered: readonly Row[], onePer?: string): Pair[] {
  const [pairs, unpaired, free]: [Pair[], Row[], Row[]] = [[], [], [...answered]];
  for (const part of sent) {
    const found = counterpartOf(part, free, onePer);
    if (found) pairs.push([part, free.splice(free.indexOf(found), 1)[0]!]);
    else if (!part.id) unpaired.push(part);
  }
  if (unpaired.length !== free.length) return pairs;
  free.sort((one, other) => one.id - other.id);
  return [...pairs, ...unpaired.map((part, position): Pair => [part, free[position]!])];
}
