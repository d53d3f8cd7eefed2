import {
  choice,
  flag,
  longText,
  many,
  number,
  text,
  tile,
  words,
  type Fields,
  type QuestionSettings,
  type TileSettings,
} from '../../lib/entity';

/** A question is a tile whose codec says what its answers are. Its fields stand in the order of its settings form. */
export function question<F extends Fields>({ fields, load, ...settings }: QuestionSettings & Pick<TileSettings, 'load'> & { fields: F }) {
  const labelled = Object.entries(fields).map(([key, field]) => [key, { label: titleOf(key), ...field }]);
  return tile({ fields: Object.fromEntries(labelled) as F, load, question: settings }); // Only the labels were added.
}

/** "show_label" is "Show Label". */
const titleOf = (key: string) => words(key.replace(/(?:^|_)(.)/g, (_, letter: string) => letter.toUpperCase()));

// The settings that several kinds have.

/** The question itself, as it is asked. A new one is called after its kind. */
export const named = (initial: string) => text({ initial, required: true });
export const show_label = flag({ initial: 1 });
export const placeholder = text();
export const tooltip = text();
export const notes = longText();
export const required = flag({ initial: 0 });
/** The answer is a column in the list of submissions. */
export const column = flag({ initial: 0 });
export const dashboard = flag({ initial: 0 });
export const multiple = flag({ initial: 0 });
/** The leading entry of a list. */
export const empty = text();

/** Read without regard to case. */
export const validation = choice(
  [
    { value: 'NUMERIC', option: 'Number' },
    { value: 'EMAIL', option: 'Email address' },
    { value: 'URL', option: 'Web address' },
  ],
  { isOpen: true },
);
export const maximum_length = number({ initial: 0, pattern: 'digits' });
export const search_priority = number();

export const question_options = many('Core.QuestionOption', { owned: true, far: false, filter: 'question_option' });

/** Written on the inputs, for a renderer that asks the questions as a chat. */
export const chatSettings = { question_messages: longText({ tab: 'Chat Settings' }), error_message: longText({ tab: 'Chat Settings' }) };

/** The kind of record that the question is about. The page editor fills in the feature. */
export const feature = text({ initial: 'Feature', required: true });
export const entity = text({ initial: 'Entity', required: true });
