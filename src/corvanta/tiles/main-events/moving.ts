import { Refused, vent } from '../../../lib/data';
import { timestampOf } from '../../../lib/entity';
import { getLogger } from '../../../lib/log';
import { alert, confirm, reportFailure } from '../../../lib/views';
import { lengthOf, startAt } from '../../events/dates';
import { updateReminder } from '../../events/reminders';
import type { Event } from '../../records';
import { sharedBeyond } from '../../targets';
import type { PageOptions } from './given';
import { saveEvent } from './saving';

declare module '../../../lib/data/bus' {
  interface BusEvents {
    'trigger:eventMoved': [event: Event];
  }
}

/** In minutes. A moved event is planned anew: like one that was just added it lasts an hour, until somebody sets its end. */
const lengthAfterMove = 60;

/**
 * For whoever changes when or where it is. The guests' reminder comes a day before the new time, which may be after the former one. Where that
 * day has begun it comes at once, and does not say that it replaces another.
 */
export const untoldGuests = (event: Event) =>
  event.get('attendee_count') && !event.hasFinished() ? 'Attendees are not told of the change.' : '';

const title = 'Do you want to move this event?';

/** Last week's event may get a new day in order to take place again. All who came would then be going, and nobody else could book their places. */
const keptTickets = (event: Event) =>
  event.get('attendee_count') && event.hasFinished() ? 'Its attendees keep their tickets. To hold it again, copy it instead.' : '';

/** For a save that may give an event another day. One that only lasted longer is not asked about. */
export const isNewDayMeant = (event: Event, draft: Event) =>
  !keptTickets(event) || !draft.beforeStart() || confirm(keptTickets(event), { title });

export function isMoveMeant(event: Event, { scopedProperties }: PageOptions) {
  const sharing = sharedBeyond(scopedProperties, event);
  const itself = [sharing && `is ${sharing}`, lengthOf(event) !== lengthAfterMove && 'will last one hour'].filter(Boolean).join(' and ');
  const notes = [itself && `It ${itself}.`, untoldGuests(event), keptTickets(event)].filter(Boolean).join(' ');
  const question = `You are about to move "${event.get('name')}". Any unsaved changes will be lost.`;
  return confirm(notes ? `${question}\n${notes}` : question, { title });
}

/** Stores the event at the time that its entry was dragged to. Returns whether it was stored. */
export async function moveEvent(event: Event, start: Date) {
  const before = event.copy();
  const moved = startAt(event.copy(), timestampOf(start), lengthAfterMove);
  try {
    vent.trigger('trigger:eventMoved', event.take(await saveEvent(moved)));
    await updateReminder(event, before);
    return true;
  } catch (problem) {
    const errors = problem instanceof Refused ? Object.values(problem.errors) : [];
    getLogger('VESKA.Corvanta').error('An event could not be moved', errors);
    if (errors.length) void alert('Unable to update the event');
    else reportFailure(problem);
    return false;
  }
}
