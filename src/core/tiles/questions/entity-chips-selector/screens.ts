/*
 * Lets several records be picked as chips. The stored rows are turned into records and put on the
 * model before the control is built, and the answer is read back from the model as rows.
 */
import { References } from '../../../../lib/admin';
import { ChipsView } from '../../../../lib/controls';
import { isOn, pluralOf, type Row } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { aboutEntity, choicesOf, fetchAhead, hasChoices } from '../../../questions/records';
import { recordFrom, rowsOf } from '../../../questions/snapshots';

export default questionScreens(
  aboutEntity(({ question, answer, model, options }, entity) => {
    const references = new References({});
    // `data` holds the ids and `_data` the records, in the same order: rows 4 and 7 give [4, 7]
    // and two records. It is set silently because this is the stored answer, not a change by the
    // user.
    model.set({ data: answer.map(({ id }) => id), _data: answer.map(row => recordFrom(entity, row)) }, { silent: true });
    const { options: collection } = choicesOf(references, entity);
    const takesNewNames = isOn(question.allow_custom_entries);
    const chips = new ChipsView({
      ...options,
      collection,
      option: entity.display,
      addCustomChipItem: takesNewNames,
      customEmptySelectionText: `No ${pluralOf(entity).toLowerCase()} selected`,
    });
    return {
      views: [chips, references],
      answer: () => rowsOf(model.attributes._data),
      // Where new names are taken, an empty collection still leaves something to enter.
      hasChoices: () => takesNewNames || hasChoices(collection),
    };
  }),
);

export const prepare = (question: Row) => fetchAhead(question);
