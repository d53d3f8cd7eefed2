import { entity, one, text } from '../../../lib/entity';
import { needed } from './shared';

/** Says which scheme the records of one kind follow. For administrators only. */
export const WorkflowAssociation = entity({
  display: 'feature_entity_name',
  unique: { feature_entity_name: { says: 'has a workflow' } },
  fields: {
    feature_entity_name: text({ tip: 'The kind of record, as in "Core.CoreDocument"' }),
    workflow_scheme_id: one('Core.WorkflowScheme', { ...needed('Workflow Scheme'), far: false, keeps: 'kinds of record follow it' }),
  },
  local: {},
  admin: { columns: ['feature_entity_name', 'workflow_scheme_id'], formExpand: [], editCancel: false },
});
