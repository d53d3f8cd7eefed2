import { References } from '../../../../lib/admin';
import { ComboBox, LinkedComboBox } from '../../../../lib/controls';
import type { AnyRecord } from '../../../../lib/data';
import { compareIds, sentence } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { aOrAn, tableName } from '../../../../lib/text';
import { aboutEntity, hasChoices, hasName, offerStored } from '../../../questions/records';
import { recordFrom, rowsOf } from '../../../questions/snapshots';

export default questionScreens(
  aboutEntity(({ question, answer: [stored], model, options }, entity) => {
    const linkedEntity = tableName(question.linked_entity ?? '');
    const references = new References({});
    const offered = references.of(entity.name, linkedEntity ? [`${linkedEntity}s`] : []);
    offerStored(offered.options, stored ? [stored] : []);
    model.set({ data: stored?.id, _data: stored && recordFrom(entity, stored) }, { silent: true });

    const list = {
      ...options,
      options: offered.options,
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
