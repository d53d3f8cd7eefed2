import type { AdminExtension } from '../../lib/admin';
import { updateReminder } from '../events/reminders';
import type { Event } from '../records';

/** The events as they were when their forms were opened. */
const opened = new Map<Event['id'], Event>();

/** Residents are reminded of the event as it is now, wherever it was changed. */
export default {
  beforeForm: event => opened.set(event.id, event.copy()),
  afterSave(event, kind) {
    if (kind === 'edit') void updateReminder(event, opened.get(event.id)!);
  },
} satisfies AdminExtension<Event>;
