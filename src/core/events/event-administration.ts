/*
 * Gives each event row a Reminder button. The button's link and the tile's trigger both lead to
 * the edit_reminder route, whose handler fetches the event, returns to the list and shows an
 * alert.
 */
import type { AdminExtension, Administration } from '../../lib/admin';
import { repeatByPattern } from '../../lib/calendar/core-event';
import { blank } from '../../lib/data';
import { castId, type Id } from '../../lib/entity';
import { showMessage } from '../../lib/views';

export default {
  start: admin => admin.tile.on('trigger:showEditEventReminder', (id: Id) => admin.go(`edit_reminder/${id}`)),
  beforeCheck: repeatByPattern,
  rowCommands: [
    {
      label: 'Reminder',
      className: 'veska-button-reminder veska-reminder-button',
      href: ({ id }, { tile }) => tile.href(`edit_reminder/${id}`),
    },
  ],
  routes: { 'edit_reminder/:id': (admin, { id }) => showEditEventReminder(admin, id!) },
} satisfies AdminExtension;

async function showEditEventReminder(admin: Administration, id: string) {
  const { route } = admin.tile;
  await blank.record(admin.entity, { id: castId(id) }).fetch({ expand: admin.settings.expand });
  // Somebody may have gone elsewhere during the fetch. Without this check they would be pulled
  // back to the list and shown an alert.
  if (admin.tile.route !== route) return;
  // Left at this address, the same button could not be pressed again.
  admin.tile.navigate(admin.listRoute, { replace: true });
  showMessage('alert', 'Sorry, this feature is not yet available.');
}
