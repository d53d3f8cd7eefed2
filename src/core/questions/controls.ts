// What the controls of several kinds of question share.
import type { Row } from '../../lib/entity';
import type { Asked } from '../../lib/questions';
import { optionsOf } from './codecs';

/** The most characters that an answer may have; nothing where none is set. */
export const limitOf = ({ maximum_length }: Row) => (Number(maximum_length) > 0 ? Number(maximum_length) : undefined);

/** Binds a control that offers the question's options. One that is gone stays in the answer until the person chooses anew. */
export function choosing({ question, answer: first, model, options }: Asked<Row[]>, { isList = false } = {}) {
  const offered = optionsOf(question);
  const firstIds = first.map(({ id }) => id);
  const untouched = isList ? firstIds : (firstIds[0] ?? null);
  model.set({ data: untouched }, { silent: true });

  function answer() {
    if (model.get('data') === untouched) return first;
    const ids = [model.get('data')].flat().map(String);
    return offered.filter(({ id }) => ids.includes(String(id)));
  }
  return { answer, options: { ...options, options: offered, optionField: 'option' } };
}
