import { html, nothing } from 'lit-html';
import { serverAddress, type RecordOf } from '../data';
import { formatAge } from '../ages';
import { formatDate } from '../dates';
import { compareIds, momentOf } from '../entity';
import { extensionOf, fileAddress, imageAddress } from '../files';
import { escape, unescape, withoutMarks } from '../text';
import { charactersOf, splitAtEmoji, withEmojiCodes } from './emoji';
import { formatText } from './markdown';
import { carriesFile, isPerson, type Message, type Target } from './records';

const minute = 60_000;
const day = 24 * 60 * minute;
const tallestPicture = 200;

/** What was typed, in the form in which it is stored. */
export const storedTextOf = (typed: string) => escape(withEmojiCodes(typed));

/** A message as it was typed, for previews and the clipboard. */
export const plainTextOf = (message: Message) =>
  splitAtEmoji(unescape(message.get('message')))
    .map(piece => (typeof piece === 'string' ? piece : charactersOf(piece)))
    .join('');

/** For templates: a message's file, else its text; with `plaintext`, unformatted. */
export function parseAndFormatMessage(message: Message, plaintext = false) {
  if (carriesFile(message)) return formatFile(message.related('file')!);
  return plaintext ? plainTextOf(message) : formatText(unescape(message.get('message')));
}

/** When a message was written, in a form that follows from the time that has passed, not from the calendar. */
export function getMessageTime(message: Message, now = new Date()) {
  const created = momentOf(message.get('created'));
  if (!created) return '';
  const days = Math.trunc((+now - +created) / day);
  if (!days) return formatAge(created, now);
  return formatDate(created, days < 7 ? 'ddd h:mma' : days < 365 ? 'D/M h:mma' : 'D/M/YY h:mma');
}

/** Whether a message goes on from the one before it, and so needs no header. */
export function checkIfShouldCompact(message: Message, previous?: Message) {
  if (!previous || !compareIds(message.get('chat_participant_id'), previous.get('chat_participant_id'))) return false;
  return Math.trunc((Number(momentOf(message.get('created'))) - Number(momentOf(previous.get('created')))) / minute) <= 2;
}

/** The address of a channel's or a person's picture; nothing where the default one is to be drawn. */
export function getAvatarSrc(target?: Target) {
  const image = target && (isPerson(target) ? target.related('member_id')?.related('image') : target.related('avatar'));
  if (!image?.id) return;
  return image.get('data') || (image.text('file').includes('/') ? serverAddress(image.text('file')) : imageAddress(image));
}

function formatFile(file: RecordOf<'Core.File'>) {
  // A mark of direction lets "gpj.exe" read as "exe.jpg".
  const name = withoutMarks(file.text('name') || file.text('file'));
  const address = file.id ? fileAddress(file) : file.text('data');
  const height = Math.min(Number(file.attributes.height), tallestPicture) || nothing;
  // The sign lies behind the picture, and shows when that cannot be loaded.
  const picture = html`${
    file.text('type').includes('image/')
      ? html`<img class="image" src=${address} loading="lazy" alt="" title=${name} height=${height}>`
      : nothing
  }<i class="file" aria-hidden="true">${extensionOf(name).slice(0, 4)}</i>`;
  return file.id
    ? html`<a href=${address} target="_blank" rel="noopener" data-name=${name} aria-label=${name}>${picture}</a>`
    : html`<span data-name=${name}>${picture}</span>`;
}
