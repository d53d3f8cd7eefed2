import type { Row } from './fields';

/** An answer in a list of submissions. It is always text, never markup. */
interface Cell {
  text: string;
  /** For a person: the path of their picture on the server, or true where they have none. */
  portrait?: string | true;
}

/** A file, drawing or signature inside an answer. `data` is a data URL; a file that the server keeps has only its `file`. */
export interface Attachment {
  name?: string;
  data?: string;
  file?: string;
}

/**
 * How one kind of question turns what a person has entered into what a submission stores, and back.
 * `question` is the row of the question's settings. No operation changes its arguments, and all take whatever is stored.
 */
export interface Codec<Answer = any> {
  /** The stored answer as the control is to show it. Without one: what an untouched question holds. */
  getData(stored: unknown, question: Row): Answer;
  /**
   * What is stored as the answer's `data`. The server looks inside: charts take the number under `text` or `value`, if the whole has less
   * than 100 characters, and the content of a file goes to the store where the answer is that file or a list of files.
   */
  setData(answer: Answer, question: Row): unknown;
  setScore(answer: Answer, question: Row): number | null;
  /** What is wrong with the answer, if anything. */
  validate(answer: Answer, question: Row): string | false | undefined;
  getDisplayData(stored: unknown, question: Row): Cell;
  getAttachments(stored: unknown): Attachment[];
  checkAnswered(stored: unknown): boolean;
  checkContains(stored: unknown, value: unknown): boolean;
  checkIncludes(stored: unknown, values: unknown): boolean;
}

/** An answer in words. Files and drawings have none in a list: what they are called stands for them. */
export function wordsOf(codec: Codec, stored: unknown, question: Row, attachments?: readonly Attachment[]) {
  const { text } = codec.getDisplayData(stored, question);
  const isWordless = codec.checkAnswered(stored) && text === codec.getDisplayData(null, question).text;
  const names = isWordless ? (attachments ?? codec.getAttachments(stored)).map(({ name }) => name ?? 'Drawing') : [];
  return names.join(', ') || text;
}

/** What makes a tile a question. */
export interface QuestionSettings {
  codec: Codec;
  /** What its tile asks to be expanded when it has to read its own record. */
  expand?: string;
  /** Its tile reads the record by the record's id, where all others name their page tile. */
  isReadByOwnId?: boolean;
  /** The stored form of a text that a form fills in beforehand. Kinds without it start empty. */
  prefilled?(text: string): unknown;
}
