import { date, entity, longText, number, one, text } from '../../lib/entity';

/** A resident's wish to move to another room. The examples of documents, custom fields and workflow stand on it. */
export const RoomChange = entity({
  display: 'name',
  fields: {
    name: text({ required: true, length: [1, 255] }),
    from_room: text({ required: true }),
    to_room: text(),
    move_date: date(),
    reason: longText(),
    member_id: one('Core.Member', { far: false, label: 'Resident' }),
    // What the rules of its workflow ask about.
    free_rooms: number({ initial: 0, min: 0 }),
    days_of_notice: number({ computed: true }),
    rent_owing: number({ initial: 0, min: 0 }),
    workflow_scheme_id: one('Core.WorkflowScheme', { computed: 'here', far: false }),
    workflow_instance_id: one('Core.WorkflowInstance', { far: false, control: false }),
  },
  access: { read: ['self', 'employee'], write: { self: 'all', employee: 'all' } },
  local: {},
  admin: { columns: ['name', 'from_room', 'to_room', 'move_date'], filters: ['name', 'member_id'] },
});
