/*
 * Shows an inline table in which new records of an entity are entered. The table works on a draft
 * made here, not on the question's model, and both the answer and its validity are read from that
 * draft's list.
 */
import { InlineTable, References } from '../../../../lib/admin';
import { draft, type AnyList, type AnyRecord } from '../../../../lib/data';
import { many } from '../../../../lib/entity';
import { questionScreens } from '../../../../lib/questions';
import { aboutEntity } from '../../../questions/records';
import { snapshotOf } from '../../../questions/snapshots';

export default questionScreens(
  aboutEntity(({ answer, options }, entity) => {
    const references = new References({});
    // Cloned deeply, so that edits in the table cannot reach the rows of the stored answer.
    const model: AnyRecord = draft('Answer', { fields: { data: many(entity.name, { owned: true }) } }, { _data: structuredClone(answer) });
    const added = model.related('data') as AnyList;
    // The table always has its heading, and nothing but that.
    const plain = { ...options, className: undefined, tooltip: undefined, notes: undefined };
    return {
      views: [new InlineTable({ ...plain, model, references, kind: 'create' }), references],
      // Later spreads win: an initial value of 1 gives way to a 2 in the record's snapshot, and
      // fields the snapshot lacks keep their initial value.
      answer: () => added.models.map(record => ({ id: null, ...entity.initial, ...snapshotOf(record) })),
      isValid: () => !added.validate(),
    };
  }),
);
