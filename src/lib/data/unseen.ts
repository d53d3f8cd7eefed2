import type { Field } from '../entity';
import { unescape } from '../text';
import type { AnyRecord } from './record';
import { Refused } from './refused';

/** Nobody replaces a colleague's longer text that they have never seen: the first save is refused, and shows it; the next one goes through. */
export function refuseUnseen(record: AnyRecord, latest: AnyRecord) {
  const unseen = record.changedKeys().filter(key => mustBeSeen(record.entity.fields[key]) && isNews(record, key, latest.get(key)));
  if (!unseen.length) return;
  throw new Refused(409, {
    message: 'A text has been changed meanwhile. Save again to replace it with yours.',
    errors: Object.fromEntries(unseen.map(key => [key, `It says now:\n${latest.text(key)}`])),
  });
}

/** Of names, dates and most choices the last one counts, as people expect: what it replaces is soon entered again. */
const mustBeSeen = (field?: Field) =>
  field?.isWeighty || field?.kind === 'richText' || (field?.kind === 'text' && field.control === 'TextArea');

/** Whether the server has words that this person has neither seen nor sent. From now on they know what it has: the refusal shows it. */
function isNews(record: AnyRecord, key: string, present: unknown) {
  const [own, met] = [record.get(key), record.metUnder(key)];
  if (!met || met[0] === undefined) return false;
  const isSeen = [own, ...met].some(text => holds(text, present));
  met.push(isSeen ? own : present);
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

/** Without the names of tags, which a server may put around lines and paragraphs. An address in them counts. */
const wordsIn = (text: unknown): readonly string[] =>
  unescape(text)
    .replace(/<\/?\w+|&\w+;/g, ' ')
    .match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
