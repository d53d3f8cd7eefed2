import { entity, longText, one, text } from '../../../lib/entity';
import { needed } from './shared';

/** The condition of a transition, twice: as the blocks of the rule editor, and as the PHP made from them. For administrators only. */
export const WorkflowRule = entity({
  fields: {
    name: text(),
    xml: longText({ tip: 'The xml for your workflow rule' }),
    code: longText({ tip: 'The code for your workflow rule' }),
    step_scheme_id: one('Core.WorkflowStepScheme', needed('Step Scheme')),
    transition_scheme_id: one('Core.WorkflowTransitionScheme', { ...needed('Transition Scheme'), far: 'rule_id' }),
  },
  local: {},
  admin: { columns: ['name', 'step_scheme_id', 'transition_scheme_id'], toldApartBy: ['transition_scheme_id'], editCancel: false },
});
