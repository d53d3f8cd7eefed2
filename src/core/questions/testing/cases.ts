/*
 * Lists sample answers to the kinds of question, each with the forms it is expected to take: as
 * stored, as shown text and, where given, as a score. The rows at the top are shared between
 * cases, so changing one changes several expectations. Some kinds appear again under other
 * settings, so `kind` alone does not identify a case.
 */
import { expect } from 'vitest';
import type { Row } from '../../../lib/entity';

export const png = 'data:image/png;base64,iVBO+w==';
/**
 * Equals `encodeURIComponent(png)`, written out: `+` becomes `%2B`, `/` becomes `%2F` and `=`
 * becomes `%3D`.
 */
const encodedPng = 'data%3Aimage%2Fpng%3Bbase64%2CiVBO%2Bw%3D%3D';
export const strokes = '{"aspectRatio":1,"strokes":[{"size":0.5}]}';
/**
 * The scores are text here, but the cases expect numbers: `'2.5'` gives 2.5, and choosing both
 * options still gives 2.5 because the other adds 0.
 */
export const [twin, studio] = [
  { id: 7, option: 'Twin', score: '2.5' },
  { id: 8, option: 'Studio', score: '0' },
];
export const options = { _question_options: [twin, studio] };
const countries = { feature: 'Core', entity: 'country' };
const [kenya, japan] = [
  { id: 1, name: 'Kenya' },
  { id: 2, name: 'Japan' },
];
const photo = { id: 0, file: 'a.png', name: 'a.png', type: 'image/png', size: 4 };
const signed = { signature: { json: '[1]', toUrl: png } };
const storedSigned = { signature: { json: '%5B1%5D', toUrl: encodedPng } };
/**
 * A signer with a numeric `entity` is shown by the name under `_entity`, whereas one whose
 * `entity` is text, such as `Ann`, is shown by that text.
 */
const bo = { entity: 4, _entity: { member_name: 'Bo Li' } };
const none = 'No data available';

/** An answer of one kind, in all its forms. */
interface Case {
  kind: string;
  settings?: Row;
  answer: unknown;
  stored: unknown;
  shown: string;
  score?: number;
  /** What is stored for a question that nobody has touched. */
  untouched: unknown;
  contains?: string;
  /**
   * The one list given, `[3, '7']`, holds the numeric id of `twin` as text, beside an id that
   * neither option has.
   */
  includes?: unknown[];
}

/**
 * In the shown text the leading non-breaking space and the closing line break are gone, one
 * newline parts the two paragraphs, and the entities are decoded.
 */
const rich = '<p>&nbsp; one<br></p><p><b>two</b> &amp; &lt;three&gt;</p>';
const text = { answer: '0', stored: { text: '0' }, shown: '0', untouched: {}, contains: '0' };
/**
 * The answer is a list although the single option is stored bare. The Checkbox case overrides this
 * and has a list in both forms.
 */
const option = { settings: options, answer: [twin], stored: twin, shown: 'Twin', score: 2.5, untouched: null, includes: [3, '7'] };
const records = { settings: countries, answer: [kenya, japan], stored: [kenya, japan], shown: 'Kenya, Japan', untouched: [] };

// prettier-ignore
export const cases: Case[] = [
  { kind: 'TextField', ...text },
  { kind: 'TextArea', ...text },
  { kind: 'TextArea', settings: { show_wysiwyg: '1' }, answer: rich, stored: { text: rich }, shown: 'one\ntwo & <three>', untouched: {}, contains: 'one\ntwo & <three>' },
  { kind: 'Markdown', ...text },
  { kind: 'DatePicker', answer: '01-03-2021', stored: { date: '01-03-2021' }, shown: '01-03-2021', untouched: {}, contains: '01-03-2021' },
  { kind: 'Likert', answer: 7, stored: { value: 7 }, shown: '7', score: 7, untouched: {}, contains: '7' },
  { kind: 'Slider', settings: { minimum: -5 }, answer: 0, stored: { value: 0 }, shown: '0', score: 0, untouched: { value: -5 }, contains: '0' },
  { kind: 'RadioButton', ...option },
  { kind: 'Combobox', ...option },
  { kind: 'Checkbox', ...option, answer: [twin, studio], stored: [twin, studio], shown: 'Twin, Studio', untouched: [] },
  { kind: 'EntitySelector', settings: countries, answer: [kenya], stored: kenya, shown: 'Kenya', untouched: {} },
  { kind: 'EntityChipsSelector', ...records },
  { kind: 'EntityCreator', ...records },
  { kind: 'FileUpload', answer: [{ ...photo, data: png }], stored: { ...photo, data: encodedPng }, shown: none, untouched: expect.objectContaining({ data: false }) },
  { kind: 'FileUpload', settings: { multiple: 1 }, answer: [{ ...photo, id: 3, data: null }], stored: [{ ...photo, id: 3, data: false }], shown: none, untouched: [] },
  { kind: 'DrawingCanvas', answer: { json: strokes, toUrl: png }, stored: { json: encodeURIComponent(strokes), toUrl: encodedPng }, shown: none, untouched: { json: {}, toUrl: {} } },
  { kind: 'Signature', answer: [{ ...bo, ...signed }], stored: { ...bo, ...storedSigned }, shown: 'Bo Li', untouched: { entity: 0, _entity: [] } },
  { kind: 'Signature', settings: { multiple: '1' }, answer: [{ entity: 'Ann', ...signed }, { ...bo, ...signed }], stored: [{ entity: 'Ann', ...storedSigned }, { ...bo, ...storedSigned }], shown: 'Ann, Bo Li', untouched: [] },
];
