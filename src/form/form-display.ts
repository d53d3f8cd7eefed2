import { html } from 'lit-html';
import '../core/late';
import { questionsWithin } from '../core/questions/choices';
import { controlsIn } from '../lib/controls';
import { blank, listOf, madeOnce, recordOf, type AnyRecord, type RecordOf } from '../lib/data';
import { entityOf, kindOfQuestion, timestampOf, type EntityName, type Id, type Row } from '../lib/entity';
import { Answering } from '../lib/questions';
import { session } from '../lib/session';
import { destroyContentArea, renderContentArea, screens, type TileApplication } from '../lib/shell';
import { padLeft, tableName } from '../lib/text';
import { busy, giveUp, holdWork, isFocusLost, settleWork, View, whileSaving } from '../lib/views';
import { Form } from './feature';

/** What the tile is started with. */
interface FormOptions {
  /** The form: a record with a `content_area_id`. */
  formEntity: EntityName;
  formId: Id;
  /** The form itself, where the host has it already. */
  form?: AnyRecord;
  /** The record that the form is filled in for. Its submission names it, to be found again. */
  about?: { entity: string; entity_id: number };
  /** What questions hold from the start, by their names in table form: `{ student_id: 9 }`. */
  answers?: Row;
  /** The question that is left to answer, by the same name: it comes into sight. */
  begin?: string;
  /** With it the form has a Cancel button. */
  cancel?(): void;
}

export default screens({ routes: { '': ({ tile }) => showForm(tile) } });

async function showForm({ options }: TileApplication) {
  const { formEntity, formId, form: given, about, answers = {}, begin, cancel } = options as unknown as FormOptions; // Whoever starts the tile knows its options.
  const form = given ?? (await blank.record(entityOf(formEntity), { id: formId }).fetch());
  const content_area_id = form.get('content_area_id') as Id;
  const questions = Number(content_area_id) ? await questionsInOrder(content_area_id) : [];
  const submission = recordOf('Core.Submission', { ...about, content_area_id, user_id: session.user.id || null, _submission_datas: [] });
  return new FormDisplay({ questions, submission: madeOnce(submission), answers, begin, cancel });
}

async function questionsInOrder(content_area_id: Id) {
  const tiles = await listOf('Core.PageTile').fetch(questionsWithin(content_area_id));
  const order = (row: Row) => [row.parent_id, row.row, row.column, row.order].map(number => padLeft(number ?? 0, 9)).join();
  return tiles.models
    .map(({ attributes }) => attributes)
    .filter(kindOfQuestion)
    .sort((one, other) => order(one).localeCompare(order(other)));
}

interface DisplayOptions extends Pick<FormOptions, 'begin' | 'cancel'> {
  questions: Row[];
  submission: RecordOf<'Core.Submission'>;
  answers: Row;
}

const nameOf = ({ _question }: Row) => tableName(_question?.name ?? '');

class FormDisplay extends View<DisplayOptions> {
  static override className = 'form-display stack';

  private answering?: Answering;
  private started?: Promise<void>;

  override template() {
    return html`
      ${this.options.questions.map(
        question => html`<div class="veska-tile" data-tile-type=${kindOfQuestion(question)!.tile.slug} data-page-tile-id=${question.id}
          data-feature-tile-id=${question._question?.id ?? question.foreign_id}></div>`,
      )}
      <div class="form-actions">
        <button type="button" class="button veska-submit-button" @click=${(event: Event) => busy(event, () => this.submit())}>Submit</button>
        ${this.options.cancel && html`<button type="button" class="button quiet" @click=${() => giveUp(this.el, this.options.cancel!)}>Cancel</button>`}
      </div>`;
  }

  override onShow() {
    holdWork(this.el);
    const { questions, submission, answers } = this.options;
    this.answering = new Answering(questions, submission);
    for (const question of questions) {
      const given = answers[nameOf(question)];
      if (given) this.answering.prefill(question.id, String(given));
    }
    this.started = renderContentArea(this.el).then(() => this.begin());
  }

  override onDestroy() {
    destroyContentArea(this.el);
    this.answering?.release();
  }

  /** At the last control of the question, which is the pad of a signature: at the name above it, a phone's keyboard would cover the pad. */
  private begin() {
    const { questions, begin } = this.options;
    const tile = this.el.children[questions.findIndex(question => nameOf(question) === begin)];
    if (!(tile instanceof HTMLElement) || !isFocusLost()) return;
    tile.scrollIntoView({ block: 'center' });
    controlsIn(tile).at(-1)?.focus();
  }

  /** After a failure the answers stay on screen, to be submitted again. */
  private async submit() {
    await this.started;
    if (!(await this.answering!.validateSubmission())) return;
    await whileSaving(this.el, this.options.submission.save({ finished: 1, created: timestampOf() }));
    settleWork(this.el);
    // A closed form must not announce itself to one that was opened for somebody else meanwhile.
    if (!this.isDestroyed) Form.vent.trigger('trigger:formSubmitted');
  }
}
