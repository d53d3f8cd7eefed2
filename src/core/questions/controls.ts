// What the controls of several kinds of question share.
import type { AnyList } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { settingsOf, type Asked } from '../../lib/questions';
import { optionsOf, rowsWith } from './codecs';

/** The most characters that an answer may have; nothing where none is set. */
export const limitOf = ({ maximum_length }: Row) => (Number(maximum_length) > 0 ? Number(maximum_length) : undefined);

/** Binds a control that offers the question's options. One that is gone stays in the answer until the person chooses anew. */
export function choosing({ answer: first, model, options }: Asked<Row[]>, { isList = false } = {}) {
  const firstIds = first.map(({ id }) => id);
  const untouched = isList ? firstIds : (firstIds[0] ?? null);
  model.set({ data: untouched }, { silent: true });

  const answer = () => (model.get('data') === untouched ? first : rowsWith(model.get('data'), optionsOf(settingsOf(model))));
  const offered = model.related('question_options') as AnyList;
  return { answer, options: { ...options, options: offered, optionField: 'option' } };
}
