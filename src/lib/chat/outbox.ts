import { NotReached, quietly, recordOf, Refused } from '../data';
import { compareIds, isOn, type Row } from '../entity';
import { isSignedIn, store, stored } from '../session';
import { unescape } from '../text';
import { alert, failureText, reportFailure } from '../views';
import type { Channel, Message, Participant } from './records';

/**
 * The messages that the server has not confirmed. They wait here also while another conversation is open.
 * Texts wait on the device too, until the logout, and so outlive the page. Files are too large for that.
 */
export class Outbox {
  /** Each with its last failure, if it has had one. */
  private readonly waiting = new Map<Message, unknown>();
  private lastText: Promise<unknown> = Promise.resolve();
  private resends = 0;

  /** Texts go one after the other, so that everybody reads them in the order in which they were written. A file holds up nothing. */
  send(message: Message) {
    this.note(message, undefined);
    if (hasUpload(message)) void this.deliver(message);
    else this.lastText = this.lastText.then(() => this.deliver(message));
  }

  /** Sends what this person left unsent at an earlier visit. */
  restore({ id }: Participant) {
    const known = new Set([...this.waiting.keys()].map(message => message.get('uuid')));
    for (const row of keptTexts())
      if (compareIds(row.chat_participant_id, id) && !known.has(row.uuid)) this.send(recordOf('Core.ChatMessage').set(row));
  }

  get holdsFiles() {
    return [...this.waiting.keys()].some(hasUpload);
  }

  /** Sends again what never reached the server, or was never answered, also where that shows only after this call. */
  resend() {
    this.resends++;
    for (const [message, problem] of this.waiting) if (isLost(problem)) this.send(message);
  }

  hasFailed(message: Message) {
    return message.isNew() && !!this.waiting.get(message);
  }

  /** Whether the server has said no, so that it certainly does not have the message. */
  wasRefused(message: Message) {
    const problem = this.waiting.get(message);
    return message.isNew() && problem instanceof Refused && problem.status >= 400 && problem.status < 500;
  }

  waitingFor({ id }: Channel) {
    return [...this.waiting.keys()].filter(message => compareIds(message.get('chat_channel_id'), id) && isOn(message.get('is_active')));
  }

  drop(message: Message) {
    if (this.waiting.delete(message)) this.keep(message);
  }

  private async deliver(message: Message) {
    const { resends } = this;
    try {
      if (message.isNew() && this.waiting.has(message)) await message.save({}, quietly);
      this.drop(message);
    } catch (problem) {
      if (!message.isNew()) return this.drop(message); // The live feed has confirmed it.
      if (isLost(problem) && resends !== this.resends) return this.send(message);
      this.note(message, problem);
      if (problem instanceof NotReached) return; // Its row says so, with the way to send it again.
      if (isShutOut(problem)) void alert(`Not sent: ${unescape(message.text('message'))}`, { title: failureText(problem) });
      else reportFailure(problem);
    }
  }

  private note(message: Message, problem: unknown) {
    this.waiting.set(message, problem);
    this.keep(message);
    message.trigger('sync', message);
  }

  /** Only this message's entry is touched: another tab keeps its own in the same list. */
  private keep(message: Message) {
    const texts = new Map(keptTexts().map(row => [row.uuid, row]));
    if (this.waiting.has(message) && !hasUpload(message) && !this.wasRefused(message)) texts.set(message.get('uuid'), message.toJSON());
    else texts.delete(message.get('uuid'));
    if (!isSignedIn()) return; // A request may fail after the logout has cleared the device.
    store('unsent', JSON.stringify([...texts.values()]));
  }
}

const isLost = (problem: unknown) => problem instanceof Refused && !problem.status;

/** The channel is closed to its writer, or has gone: what they wrote for it stands nowhere else. */
const isShutOut = (problem: unknown) => problem instanceof Refused && [403, 404].includes(problem.status);

const hasUpload = (message: Message) => !!message.related('file')?.get('data');

function keptTexts(): Row[] {
  try {
    return JSON.parse(stored('unsent') ?? '[]').filter(Boolean);
  } catch {
    return []; // The next message writes the list anew.
  }
}
