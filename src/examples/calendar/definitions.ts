import { entity, one, text, tile } from '../../lib/entity';

/** Something that happens in the common room. Its name, dates and pattern are those of the Core event that it holds. */
export const Activity = entity({
  fields: { event_id: one('Core.Event', { owned: true, far: false, required: true }) },
  access: { read: ['signedIn'], write: { signedIn: 'all' } },
  admin: false,
});

export const CalendarTile = tile({
  fields: { name: text(), calendar_id: one('Core.Calendar', { far: false }) },
  load: () => import('./screens'),
});
