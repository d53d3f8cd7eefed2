/*
 * Offers one record from a drop-down list, or from a linked pair of lists where the question names
 * a linked entity. The stored record is handed to the choices and put on the model, and the answer
 * is read back from the model as rows.
 */
import { References } from '../../../../lib/admin';
import { ComboBox, LinkedComboBox } from '../../../../lib/controls';
import type { AnyRecord } from '../../../../lib/data';
import { compareIds, sentence, type Row } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { aOrAn, tableName } from '../../../../lib/text';
import { aboutEntity, choicesOf, fetchAhead, hasChoices, hasName } from '../../../questions/records';
import { recordFrom, rowsOf } from '../../../questions/snapshots';

const linkedTo = ({ linked_entity }: Row) => tableName(linked_entity ?? '');
/**
 * The relation is the linked table's name with an s: `pet` gives ['pets'], and no linked entity
 * gives []. The screens and `prepare` both use this, so what is fetched ahead is expanded the same
 * way as what is shown.
 */
const expandOf = (question: Row) => (linkedTo(question) ? [`${linkedTo(question)}s`] : []);

export default questionScreens(
  aboutEntity(({ question, answer: [stored], model, options }, entity) => {
    const linkedEntity = linkedTo(question);
    const references = new References({});
    const offered = choicesOf(references, entity, { expand: expandOf(question), stored: stored ? [stored] : [] });
    // Without a stored answer both values are undefined, and nothing is chosen.
    model.set({ data: stored?.id, _data: stored && recordFrom(entity, stored) }, { silent: true });

    const list = {
      ...options,
      options: offered.options,
      // Records without a name are left out, except the stored one, which would otherwise be
      // missing from the list that has to show it.
      optionsFilter: (record: AnyRecord) => hasName(record) || compareIds(record.id, stored?.id),
      empty: question.empty || `Select ${aOrAn(entity.label)}`,
    };
    const control = linkedEntity
      ? new LinkedComboBox({ ...list, linkedEntity, linkedLabel: sentence(linkedEntity) })
      : new ComboBox({ ...list, optionField: offered.optionField });
    return {
      views: [control, references],
      answer: () => rowsOf(model.attributes._data),
      hasChoices: () => hasChoices(offered.options),
    };
  }),
);

export const prepare = (question: Row) => fetchAhead(question, expandOf(question));
