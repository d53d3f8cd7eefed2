import { html, raw } from 'hono/html';
import { kindOfQuestion, wordsOf, type Attachment } from '../../../src/lib/entity';
import type { Row } from '../../database';
import type { Caller, EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';
import { refuseEndlessTurn } from '../../turns';
import { questionsIn } from '../questions';

/** One answer as people read it. */
export interface ReadAnswer {
  /** Its row, with `page_tile_id`, `slide_id`, `data` and `score`. */
  row: Row;
  /** The question, as it was called when it was answered. */
  name: string;
  text: string;
  isAnswered: boolean;
  attachments: Attachment[];
  /** The id of its question, which is the same in every version of the document. */
  question: number | null;
  /** The number of its question in the document. */
  place: number;
}

/** A submission's answers in the order of their questions. Past all rights: the caller must be allowed to read the submission. */
export function answersOf(caller: Caller, submission_id: number): ReadAnswer[] {
  const area = caller.server.records('Core.Submission').get(submission_id).content_area_id;
  return answersTo(caller, submission_id, area ? questionsIn(caller, area) : []);
}

/** The same for whoever reads many submissions, and has the questions of their content area already. */
export function answersTo(caller: Caller, submission_id: number, questions: readonly Row[]): ReadAnswer[] {
  const rows = caller.server.records('Core.SubmissionData').list({ submission_id, sort: 'id', expand: 'tile_type_id' });
  const answers = rows.map(row => {
    const place = questions.findIndex(({ id }) => id === row.page_tile_id);
    const asked = questions[place];
    const question = asked?.instance_id || row.page_tile_id;
    return { ...read(row, asked?._question ?? {}), question, place: place < 0 ? questions.length : place };
  });
  return answers.sort((one, other) => one.place - other.place);
}

function read(row: Row, question: Row): Omit<ReadAnswer, 'question' | 'place'> {
  const { data, question_name: name } = row;
  const kind = kindOfQuestion(row);
  if (!kind) return { row, name, text: textOf(data), isAnswered: !!data, attachments: [] };
  const { codec } = kind.question;
  const [isAnswered, attachments] = [codec.checkAnswered(data), codec.getAttachments(data)];
  const isMadeHere = isAnswered && kind.name === 'Core.EntityCreatorQuestionTile';
  return { row, name, isAnswered, attachments, text: isMadeHere ? allEntered(data) : wordsOf(codec, data, question, attachments) };
}

/** Records that were made for an answer exist nowhere else: whoever is to ring a contact needs more than their name. */
const allEntered = (records: unknown) =>
  [records]
    .flat()
    .map(record =>
      Object.values(record ?? {})
        .filter(value => value && typeof value !== 'object')
        .join(', '),
    )
    .join('\n');

const textOf = (data: unknown): string =>
  data && typeof data === 'object' ? Object.values(data).map(textOf).filter(Boolean).join(', ') : String(data ?? '');

/** The answers under the names of their slides. */
export function answersBySlide(caller: Caller, submission: number) {
  const slides = new Map<number | null, ReadAnswer[]>();
  for (const answer of answersOf(caller, submission)) {
    const { slide_id } = answer.row;
    if (!slides.has(slide_id)) slides.set(slide_id, []);
    slides.get(slide_id)!.push(answer);
  }
  const stored = caller.database.all(sql`
    SELECT page_tile_id, name FROM ${tableOf('Core.SlideBuilderTile')} WHERE page_tile_id IN ${[...slides.keys()]}`);
  const names = new Map<number, string | null>(stored.map(({ page_tile_id, name }) => [page_tile_id, name]));
  return [...slides].map(([id, answers]) => ({ name: names.get(id ?? 0), answers }));
}

/** The pictures in an answer: those of drawings with their content, those of attached files with their name in the store. */
export const picturesOf = ({ attachments }: ReadAnswer) =>
  attachments.filter(({ file, data }) =>
    data ? /^data:image\/(png|jpeg|gif|webp);base64,/.test(data) : /\.(png|jpe?g|gif|webp)$/i.test(file ?? ''),
  );

/** A submission's answers as markup, in which every answer is text, a picture or a link to a file. */
export const plainHtmlRules: EntityRules = {
  expands: {
    plainhtml(rows, caller) {
      for (const row of rows) row.plainhtml = String(html`${answersBySlide(caller, row.id).map(slideMarkup)}`);
    },
  },
};

/** Escaping takes a hundred times as long as copying, so the time limit is asked for each piece of a long text. */
function escaped(text: unknown) {
  const pieces = (String(text).match(/[^]{1,1000000}/g) ?? []).map(piece => {
    refuseEndlessTurn();
    return html`${piece}`;
  });
  return raw(pieces.join(''));
}

const slideMarkup = ({ name, answers }: ReturnType<typeof answersBySlide>[number]) =>
  html`${name && html`<h2>${name}</h2>`}<dl>${answers.map(answerMarkup)}</dl>`;

function answerMarkup(answer: ReadAnswer) {
  const { row, name, text, isAnswered } = answer;
  const pictures = picturesOf(answer).map(picture => html`<img src="${addressOf(picture)}" alt="${escaped(picture.name ?? name)}">`);
  const words = (isAnswered && looks[kindOfQuestion(row)?.name ?? '']?.(answer)) || html`<p>${escaped(text)}</p>`;
  return html`<div><dt>${name}</dt><dd class="${isAnswered ? '' : 'quiet'}">${pictures}${words}</dd></div>`;
}

const addressOf = ({ data, file }: Attachment) => escaped(data?.startsWith('data:') ? data : `/site/files/${encodeURIComponent(file!)}`);

/** The kinds whose answers are more than a line of text. */
const looks: { [kind: string]: (answer: ReadAnswer) => unknown } = {
  'Core.CheckboxQuestionTile': ({ row: { data } }) =>
    Array.isArray(data) && html`<ul class="answer-ticks">${data.map(ticked => html`<li>${escaped(textOf(ticked?.option))}</li>`)}</ul>`,
  'Core.FileUploadQuestionTile': ({ attachments, name }) =>
    attachments.map(file => {
      const fileName = escaped(file.name ?? name);
      return html`<p><a href="${addressOf(file)}" download="${fileName}">${fileName}</a></p>`;
    }),
  'Core.LikertQuestionTile': ({ text }) =>
    html`<p class="answer-scale"><b>${text}</b>${Array.from({ length: 9 }, (_, step) => html`<i class="${step < Number(text) ? 'reached' : ''}"></i>`)}</p>`,
};
