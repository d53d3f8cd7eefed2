import { Refused } from '../data';
import { compareIds } from '../entity';
import { reportFailure } from '../views';
import { quietly, type Channel, type Message } from './records';

/** The messages that the server has not confirmed. They wait here also while another conversation is open. */
export class Outbox {
  /** Each with its last failure, if it has had one. */
  private readonly waiting = new Map<Message, unknown>();
  private lastText: Promise<unknown> = Promise.resolve();

  /** Texts go one after the other, so that everybody reads them in the order in which they were written. A file holds up nothing. */
  send(message: Message) {
    this.note(message, undefined);
    if (message.related('file')?.get('data')) void this.deliver(message);
    else this.lastText = this.lastText.then(() => this.deliver(message));
  }

  /** Sends again what never reached the server, or was never answered. */
  resend() {
    for (const [message, problem] of this.waiting) if (problem instanceof Refused && !problem.status) this.send(message);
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
    return [...this.waiting.keys()].filter(message => compareIds(message.get('chat_channel_id'), id));
  }

  drop(message: Message) {
    this.waiting.delete(message);
  }

  private async deliver(message: Message) {
    try {
      if (message.isNew() && this.waiting.has(message)) await message.save({}, quietly);
      this.drop(message);
    } catch (problem) {
      if (!message.isNew()) return this.drop(message); // The live feed has confirmed it.
      this.note(message, problem);
      reportFailure(problem);
    }
  }

  private note(message: Message, problem: unknown) {
    this.waiting.set(message, problem);
    message.trigger('sync', message);
  }
}
