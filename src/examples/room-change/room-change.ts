import { date, entity, longText, one, text } from '../../lib/entity';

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
  },
  access: { read: ['self', 'employee'], write: { self: 'all', employee: 'all' } },
  admin: { columns: ['name', 'from_room', 'to_room', 'move_date'] },
});
