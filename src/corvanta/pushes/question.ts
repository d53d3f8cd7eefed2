import { html, nothing } from 'lit-html';
import { Aborted } from '../../lib/data';
import { dialog, failureText, showMessage, View, whileUnderWay } from '../../lib/views';
import { shared } from '../state';
import './pushes.css';

export interface Question<Answer> {
  /** Read again when the property's texts have come anew: "I am outside" is another answer than "I am fine". */
  words(): { title: string; message: string; choices: readonly { answer: Answer; label: unknown; className?: string }[] };
  /** Of what holds the buttons. */
  className: string;
  /** A question that is left with Back or Escape is sent without an answer. */
  send(answer?: Answer): Promise<unknown>;
  /** For whoever has left the question while their answer could not be sent. */
  askAgain(): unknown;
  /** Takes the question off the screen. Only an answer that was pressed before counts. */
  withdrawn?: AbortSignal;
}

/** In ms. For as long the question takes no press either. */
const unread = 500;

/** Asks, and stays on screen until the server has the answer. Gives nothing when nothing was sent. */
export async function ask<Answer>(question: Question<Answer>): Promise<{ answer?: Answer } | undefined> {
  const [asked, since] = [shared, Date.now()];
  const view = new QuestionView({ question });
  const own = dialog({ title: question.words().title, view, buttons: false, escKey: true, className: 'welfare' });
  view.on('sent', () => own.close());
  view.listenTo(asked.alertMessages, 'sync', () => {
    own.retitle(question.words().title);
    view.render();
  });
  question.withdrawn?.addEventListener('abort', () => own.close());
  await own.answer;
  await view.sending;
  if (question.withdrawn?.aborted && !view.isSent) return;
  // Signing out closes the dialog too, and is no answer. Whoever was about to call for help, or takes their call for sent, needs another way.
  if (asked !== shared) {
    showMessage('alert', view.failure ?? signedOut, 0);
    return;
  }

  // It came by itself: Back or Escape was meant for what stood there before.
  if (!view.chosen && Date.now() - since < unread) return ask(question);

  try {
    if (!view.isSent) await whileUnderWay(question.send(view.chosen));
    return { answer: view.chosen };
  } catch (problem) {
    // The message may outlast the session.
    const run = () => (asked === shared ? question.askAgain() : showMessage('alert', notSent(new Aborted()), 0));
    showMessage('alert', notSent(problem), 0, { label: 'Try again', run });
  }
}

/** An answer is cut off only where the session has ended, as that of a resident who was deactivated. */
const signedOut = 'You are no longer signed in. If you need help, please call the team at your property.';
const notSent = (problem: unknown) => `Your answer was not sent. ${problem instanceof Aborted ? signedOut : failureText(problem)}`;

class QuestionView<Answer> extends View<{ question: Question<Answer> }> {
  static override className = 'stack';

  chosen?: Answer;
  sending?: Promise<void>;
  isSent = false;
  failure?: string;

  /** No answer has the focus at first: the question may come while somebody types, and their next space would press it. */
  override onShow() {
    this.el.querySelector('p')!.focus();
  }

  override template() {
    const { words, className } = this.options.question;
    const { message, choices } = words();
    return html`
      <p tabindex="-1">${message}</p>
      <div class=${className}>
        ${this.failure ? html`<p class="not-sent" role="alert">${this.failure}</p>` : nothing}
        ${choices.map(
          ({ answer, label, className = '' }) => html`
        <button type="button" class=${className} aria-busy=${!!this.sending && answer === this.chosen}
          @click=${() => this.choose(answer)}>${label}</button>`,
        )}
      </div>
      <span role="status" class="only-heard">${this.sending ? 'Your answer is being sent.' : nothing}</span>`;
  }

  private choose(answer: Answer) {
    if (this.sending) return;
    this.chosen = answer;
    this.sending = whileUnderWay(this.send(answer));
    this.render();
  }

  private async send(answer: Answer) {
    this.failure = undefined;
    try {
      await this.options.question.send(answer);
      this.isSent = true;
      this.trigger('sent');
    } catch (problem) {
      this.failure = notSent(problem);
    }
    this.sending = undefined;
    this.render();
  }
}
