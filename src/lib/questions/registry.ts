import type { AnyRecord, EntityList, RecordOf } from '../data';
import type { Row } from '../entity';
import { features, type Feature } from '../shell';
import type { QuestionView } from './question-view';

/** The page tile of a question on screen. It holds the question's record under `_question` and its answer under `_submission_data`. */
export type Entry = RecordOf<'Core.PageTile'>;

/** `VESKA.Core`, whose `questions` are the entries of the slide that is being answered. */
export const core = () => features.find(({ name }) => name === 'Core') as Feature & { questions: EntityList<'Core.PageTile'> };

/** By the record of a question whose tile has started: its view, which knows what has been entered. */
export const views = new WeakMap<AnyRecord, QuestionView>();

/** The plain values of a question's record and of its related ones, without the answer, which may be a large file. */
export const settingsOf = ({ entity, attributes }: AnyRecord): Row =>
  JSON.parse(JSON.stringify({ ...entity.initial, ...attributes, data: undefined, _data: undefined }));
