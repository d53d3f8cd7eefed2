import { entity, many, one, text } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

/** Rules on the answers so far. As a slide's show logic it decides whether the slide is shown, as a skip logic which slide follows. */
export const Logic = entity({
  display: 'name',
  local: {},
  fields: {
    name: text({ required: true, tip: 'The name or description of this logic' }),
    rules: many('Core.Rule', { owned: true, required: true, message: 'Please add at least one Rule' }),
    action_id: one('Core.Action', { owned: true, far: 'logic_id', control: false, partMessage: 'Please check your action' }),
    _version: recordVersion,
  },
  admin: {
    filters: ['name'],
    expand: ['rules', 'action_id'],
    staysAfterEdit: true,
    extension: () => import('../../documents/logic/administration'),
  },
});
