import type { ControlOptions } from '../controls';
import { AnyRecord, blank, parseQueryParams, send } from '../data';
import { isOn, type Entity, type Row } from '../entity';
import { screens, type TileApplication } from '../shell';
import { camelCase, tableName, upperCaseFirst } from '../text';
import type { AnyView } from '../views';
import { QuestionView } from './question-view';
import './questions.css';
import { core, settingsOf, views, type Entry } from './registry';

/** What a kind of question makes its control from. */
export interface Asked<Answer> {
  /** The question's settings. */
  question: Row;
  /** The answer to start with. */
  answer: Answer;
  /** The question's record. It holds the answer under `data`, unless the kind puts something else there. */
  model: AnyRecord;
  /** The options that every control gets: they bind it to the record's `data`. */
  options: ControlOptions & { fieldId: string };
}

/** One question while it is on screen. */
export interface Asking<Answer> {
  /** The control first, and what stands under it. */
  views: readonly AnyView[];
  /** What has been entered, where that is not the record's `data`. */
  answer?(): Answer;
  /** Marks what is wrong inside the control, and says whether all is well there. */
  isValid?(): boolean;
  /** False where this person is offered nothing to choose. Then no answer is demanded, or they could never go on. */
  hasChoices?(): boolean;
}

/** The screens of a question's tile. `isComplete` says whether settings that were handed over hold all that the kind needs. */
export function questionScreens<Answer>(ask: (asked: Asked<Answer>) => Asking<Answer>, isComplete = (_question: Row) => true) {
  return screens({
    routes: {
      '': async ({ tile }) => {
        // Found before any wait: by the end of it another slide may be on screen.
        const entry = core().questions.get(tile.options.tileAppId);
        const model = givenRecord(tile, entry, isComplete) ?? (await fetchedRecord(tile));
        const { codec } = model.entity.question!;
        const options = optionsOf(model, settingsOf(model), entry);
        function askWith(stored: unknown) {
          const question = settingsOf(model);
          const answer: Answer = codec.getData(stored, question);
          model.set({ data: answer }, { silent: true });
          return ask({ question, answer, model, options });
        }
        const stored = entry ? entry.attributes._submission_data?.get('data') : ownText(model);
        const view = new QuestionView({ record: model, stored, askWith });
        entry?.set({ _question: model });
        views.set(model, view);
        // For code outside that runs documents: it asks every running tile for this before it reads the answers.
        Object.assign(tile, { preValidation: () => view.preValidation() });
        return view;
      },
    },
  });
}

/** Outside a document a question starts with the text that its record holds, where the kind takes one. */
function ownText({ entity, attributes: { data } }: AnyRecord) {
  return typeof data === 'string' ? entity.question!.prefilled?.(data) : undefined;
}

/** The record that code outside starts the tile with, as it is; else that of its document, unless something of it is missing. */
function givenRecord({ type, options }: TileApplication, entry: Entry | undefined, isComplete: (question: Row) => boolean) {
  const asRecord = (one: object): AnyRecord => (one instanceof AnyRecord ? one : recordFrom(type.entity!, one));
  const { model } = options;
  if (model && Object.keys(model).length) return asRecord(model); // The page switch starts every tile with an empty one.
  const asked = entry?.question ? asRecord(entry.question) : undefined;
  const isWhole = (row: Row) => 'name' in row && hasItsRelations(type.entity!, row) && isComplete(row);
  return asked && isWhole(asked.attributes) ? asked : undefined;
}

const hasItsRelations = ({ relations }: Entity, row: Row) =>
  relations.every(({ key, held, field }) => key === 'page_tile_id' || row[held] || (field.kind === 'one' && !Number(row[key])));

/** Fetches a question, also in the page editor from its front address: the administration's takes the id for the record's own. */
async function fetchedRecord({ type, options }: TileApplication) {
  const entity = type.entity!;
  const { expand, isReadByOwnId } = entity.question!;
  const id = String(isReadByOwnId ? options.featureTileId : options.tileAppId);
  return recordFrom(entity, await send<Row>('GET', `${entity.urls.front}/${encodeURIComponent(id)}${parseQueryParams({ expand })}`));
}

const recordFrom = (entity: Entity, row: Row) => blank.record(entity).set({ ...row }, { fromServer: true });

function optionsOf(model: AnyRecord, question: Row, entry?: Entry) {
  const usualId = usualIdOf(question.name);
  // The questions of a slide start together: none of them is on the page yet.
  const firstOfName = core().questions.models.find(
    ({ question: one }) => one instanceof AnyRecord && usualIdOf(one.get('name')) === usualId,
  );
  const isTaken = firstOfName ? firstOfName !== entry : !!document.getElementById(usualId);
  return {
    model,
    name: 'data',
    // The label of a second question of the same name must not lead to the first one's input.
    fieldId: isTaken ? `${usualId}_${question.id}` : usualId,
    fieldClass: `core-question-${tableName(question.name ?? '')}`,
    label: String(question.name ?? ''),
    className: isOn(question.show_label) ? undefined : 'label-only-heard',
    required: isOn(question.required),
    placeholder: question.placeholder ?? undefined,
    tooltip: question.tooltip ?? undefined,
    notes: question.notes ?? undefined,
    cfquestions: question.question_messages ?? undefined,
    cferror: question.error_message ?? undefined,
    textColor: question._page_tile_id?.text_color ?? entry?.get('text_color'),
  };
}

const usualIdOf = (name: unknown) => `CoreQuestion${upperCaseFirst(camelCase(tableName(String(name ?? ''))))}`;
