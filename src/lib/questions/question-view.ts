import { controlsIn, focusRefused, settle } from '../controls';
import type { AnyRecord } from '../data';
import { View } from '../views';
import type { Asking } from './front';
import { settingsOf } from './registry';

interface Options {
  record: AnyRecord;
  /** The answer to start with. */
  stored: unknown;
  askWith(stored: unknown): Asking<unknown>;
}

/** One question on screen: its control, and what a document asks of it. */
export class QuestionView extends View<Options> {
  static override className = 'question';

  private asking = this.options.askWith(this.options.stored);

  private get codec() {
    return this.options.record.entity.question!.codec;
  }

  /** Afresh each time: code outside may have given the question other options. */
  private get question() {
    return settingsOf(this.options.record);
  }

  private get answer() {
    return this.asking.answer ? this.asking.answer() : this.options.record.get('data');
  }

  private get controls() {
    return controlsIn(this.el);
  }

  /** Asks anew, with the answer that code outside has brought. */
  restart(stored: unknown) {
    this.asking = this.options.askWith(stored);
    this.redraw();
  }

  override onShow() {
    // What is entered in a part of the control answers the complaint about the whole. That goes with the first key:
    // going on blur, it would move the button that is being pressed.
    for (const entry of ['input', 'written']) this.el.addEventListener(entry, () => this.controls[0]?.showRefusal());
  }

  override template() {
    return this.asking.views.map(view => this.place(view, () => view));
  }

  /** Ends when the answer holds all that was entered: typed text, a file that is still being read, a row that was not added yet. */
  async preValidation() {
    for (const control of this.controls) control.showRefusal();
    await settle(this.el);
  }

  /** Shows what is wrong with the answer. A question without a control cannot be answered, so nothing is demanded of it. */
  validate() {
    const { asking } = this;
    const isSound = asking.isValid?.() ?? true;
    const refusal = asking.hasChoices?.() !== false && this.codec.validate(this.answer, this.question);
    this.controls[0]?.showRefusal(refusal || undefined);
    return isSound && !this.controls.some(control => control.hasError);
  }

  /** What the answer's row in a submission is given. */
  stored() {
    const { codec, answer, question } = this;
    return { data: codec.setData(answer, question), score: codec.setScore(answer, question), question_name: question.name };
  }

  focusRefusal() {
    focusRefused(this.el);
    this.el.scrollIntoView({ block: 'center' });
  }
}
