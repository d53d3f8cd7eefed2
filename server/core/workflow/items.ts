import type { Entity } from '../../../src/lib/entity';
import { Problem } from '../../problem';
import { erase, storedEntities, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { sql, tableOf } from '../../sql';

/** An item is a record that can run a workflow: its definition has the two workflow fields. */
const hasItems = ({ fields }: Entity) => !!fields.workflow_instance_id && !!fields.workflow_scheme_id?.computed;

/** The item that runs this instance, with its entity. */
export function itemOf(server: Server, workflow_instance_id: number) {
  for (const entity of storedEntities().filter(hasItems)) {
    const row = server.records(entity.name).first({ workflow_instance_id });
    if (row) return { entity, row };
  }
}

export function itemRules(entity: Entity): EntityRules | undefined {
  if (!hasItems(entity)) return;
  return {
    computed: {
      // A run stays with its scheme when the kind gets another.
      workflow_scheme_id: () => sql`coalesce(
        (SELECT workflow_scheme_id FROM ${tableOf('Core.WorkflowInstance')} WHERE id = ${tableOf(entity)}.workflow_instance_id),
        (SELECT workflow_scheme_id FROM ${tableOf('Core.WorkflowAssociation')}
          WHERE feature_entity_name = ${`${entity.featureName}.${entity.prefix}`} ORDER BY id))`,
    },

    expands: {
      workflow(rows, caller) {
        for (const row of rows) {
          row._workflow_scheme_id = row.workflow_scheme_id && caller.records('Core.WorkflowScheme').get(row.workflow_scheme_id);
          row._workflow_instance_id = row.workflow_instance_id && caller.records('Core.WorkflowInstance').get(row.workflow_instance_id);
        }
      },
    },

    beforeSave({ values, before }, { server }) {
      const [linked, wanted] = [before?.workflow_instance_id, values.workflow_instance_id];
      // A form that was opened before the start sends the link as empty.
      if (!wanted) delete values.workflow_instance_id;
      else if (wanted !== linked && (linked || itemOf(server, wanted))) throw new Problem(409, 'This workflow has been started already.');
    },

    // Left behind, it would keep its scheme from being deleted.
    afterDelete({ workflow_instance_id }, { server }) {
      if (workflow_instance_id) erase(server.system, 'Core.WorkflowInstance', workflow_instance_id);
    },
  };
}
