import { counterpartOf, type Row } from '../entity';
import type { AnyRecord } from './record';
import { moment } from './turns';

/** A record that has joined or left one of a record's lists here. Ids alone cannot tell that of new records. */
export interface Move {
  key: string;
  member: AnyRecord;
  hasLeft: boolean;
  at: number;
}

export function movesBetween(key: string, last: readonly AnyRecord[], present: readonly AnyRecord[]): Move[] {
  const at = moment();
  const left = without(last, present).map(member => ({ key, member, hasLeft: true, at }));
  return [...left, ...without(present, last).map(member => ({ key, member, hasLeft: false, at }))];
}

/** The list in the answer to a save, with what has happened to it here since the save was sent. `moves` are those since then. */
export function withLaterMoves(answered: readonly Row[], members: readonly AnyRecord[], moves: readonly Move[], sentAt: number) {
  const others = answered.map(row => ({ id: row.id, cid: (row.attributes ?? row).cid, row }));
  const claim = (member: AnyRecord): Row | undefined => {
    const found = others.find(other => other.row === member) ?? counterpartOf(member.attributes, others);
    return found && others.splice(others.indexOf(found as (typeof others)[number]), 1)[0]!.row;
  };
  const isNewer = (member: AnyRecord) => member.wasChangedSince(sentAt) || moves.some(move => move.member === member);
  const kept = members.flatMap(member => claim(member) ?? (isNewer(member) ? member : []));
  for (const { member } of moves.filter(move => move.hasLeft && !members.includes(move.member))) {
    const id = claim(member)?.id;
    if (id) member.set({ id }, { fromServer: true }); // The next save removes it by that id.
  }
  return [...kept, ...others.map(({ row }) => row)];
}

/** What these moves came to: who was added to the list, and which stored ones were taken out. */
export function outcomeOf(members: readonly AnyRecord[], moves: readonly Move[]) {
  const moved = (hasLeft: boolean) => moves.filter(move => move.hasLeft === hasLeft).map(({ member }) => member);
  const joined = new Set(moved(false).map(nameOf));
  return {
    hasJoined: (member: AnyRecord) => joined.has(nameOf(member)),
    left: without(moved(true), members).filter(({ id, attributes }) => id || attributes.cid), // Others were never saved.
  };
}

/** What was done here to a list that is merged part by part, as `withEdits` takes it. */
export function editsOf(members: readonly AnyRecord[], moves: readonly Move[], onePer: string): Row[] {
  const { hasJoined, left } = outcomeOf(members, moves);
  return [
    ...left.map(({ id, attributes }) => ({ id, cid: attributes.cid, [onePer]: attributes[onePer], destroyed: 1 })),
    ...members.filter(member => member.isChanged() || hasJoined(member)).map(member => member.toJSON()),
  ];
}

function without(records: readonly AnyRecord[], others: readonly AnyRecord[]) {
  const names = new Set(others.map(nameOf));
  return records.filter(record => !names.has(nameOf(record)));
}

const nameOf = (record: AnyRecord) => record.id || record.attributes.cid || record.cid;
