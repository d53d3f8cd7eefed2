import { entity, flag, one, text } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

/** A group that costs fall into. For administrators only. */
export const CostClassification = entity({
  display: 'name',
  titled: true,
  fields: {
    is_active: flag({ initial: 1, tip: 'Is this cost classification active or not?' }),
    name: text({ required: true }),
    // Not required: no form offers it, and it is the costs that name their classification.
    cost_id: one('Core.Cost', { far: false, control: false }),
    _version: recordVersion,
  },
  local: {},
  admin: { only: ['create', 'edit'], columns: ['name', 'is_active'], filters: [], staysAfterEdit: true },
});
