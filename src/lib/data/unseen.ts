import { labelOf, type Field } from '../entity';
import type { AnyRecord } from './record';
import { Refused } from './refused';

/**
 * All that went out from here or was shown in a refusal: that is no news any more. It counts for whoever began with the same text, so once
 * theirs is stored, a colleague who puts back the former one is heard again.
 */
const known = new Map<string, readonly unknown[]>();

/** Nobody replaces a colleague's longer text that they have never seen: the first save is refused, and shows it; the next one goes through. */
export function refuseUnseen(record: AnyRecord, latest: AnyRecord) {
  const { entity } = record;
  const unseen = record.changedKeys().filter(key => isLong(entity.fields[key]) && isNews(record, key, latest.get(key)));
  if (!unseen.length) return;
  const names = unseen.map(key => `"${labelOf(entity, key)}"`).join(' and ');
  throw new Refused(409, {
    message: `There is another text by now in ${names}. Save again to replace it with yours.`,
    errors: Object.fromEntries(unseen.map(key => [key, `By now it says:\n${latest.text(key)}`])),
  });
}

/** Of names, dates and choices the last one counts, as people expect: what it replaces is soon entered again. */
const isLong = (field?: Field) => field?.kind === 'richText' || (field?.kind === 'text' && field.control === 'TextArea');

function isNews(record: AnyRecord, key: string, present: unknown) {
  const [before, own] = [record.valueBefore(key), record.get(key)];
  const place = `${record.entity.name} ${record.id} ${key} ${before}`;
  const met = known.get(place) ?? [];
  const isSeen = before === undefined || [before, own, ...met].some(text => holds(text, present));
  known.set(place, [...met, isSeen ? own : present]);
  return !isSeen;
}

/** Whether all words of `part` stand in `text`, in this order. A server may trim what it is sent, or clean its markup: that adds none. */
function holds(text: unknown, part: unknown) {
  const words = wordsIn(text);
  let next = 0;
  return wordsIn(part).every(word => {
    next = words.indexOf(word, next) + 1;
    return next;
  });
}

const wordsIn = (text: unknown): readonly string[] =>
  String(text ?? '')
    .replace(/&#?\w+;/g, ' ')
    .match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
