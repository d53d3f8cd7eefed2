import { datetime, entity, json, longText, number, text } from '../../../lib/entity';

/** One entry on the timeline of the record named by `foreign_entity` and `foreign_id`, for administrators. Reminders point at it. */
export const Timeline = entity({
  display: 'name',
  titled: true,
  fields: {
    name: text(),
    display: text(),
    description: longText(),
    foreign_id: number({ label: 'Foreign Id' }),
    foreign_entity: text(),
    date: datetime(),
    system: number(),
    action: text(),
    member_id: number({ label: 'Member Id' }),
    delta: json<unknown>({ control: 'TextArea', controlOptions: { readonly: true } }),
    other_id: number({ label: 'Other Id' }),
    other_entity: text(),
    latitude: number(),
    longitude: number(),
  },
  local: {},
  admin: {
    columns: ['name', 'date', 'action', 'foreign_entity'],
    filters: ['name', 'foreign_id', 'foreign_entity', 'system', 'action', 'member_id', 'other_id', 'other_entity'],
    editCancel: false,
  },
});
