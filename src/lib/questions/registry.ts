import type { EntityList, RecordOf } from '../data';
import { features, type Feature } from '../shell';
import type { QuestionView } from './question-view';

/** The page tile of a question on screen. It holds the question's record under `_question` and its answer under `_submission_data`. */
export type Entry = RecordOf<'Core.PageTile'>;

/** `VESKA.Core`, whose `questions` are the entries of the slide that is being answered. */
export const core = () => features.find(({ name }) => name === 'Core') as Feature & { questions: EntityList<'Core.PageTile'> };

/** The view of each entry whose tile has started. */
export const views = new WeakMap<Entry, QuestionView>();
