import { listOf, type Emitter } from '../../../lib/data';
import { isOn } from '../../../lib/entity';
import { getLogger } from '../../../lib/log';
import { alert, dialog } from '../../../lib/views';
import { whenAndWhere } from '../../events/card/wording';
import { postAbout } from '../../events/reminders';
import { CorvantaMainPostsTilePostsSidePanelView as Composer } from '../../posts/composer';
import type { Event, Post } from '../../records';
import { memberOf } from '../../records/members';
import { nameAndPlace } from '../../state';
import { afterLease, isPaid, superPostTypeEnum } from '../../values';
import { attendeeLists, isLookedAfter, removeResidentFromEvent, ticketsOf, type Attendee, type Resident } from './attendance';
import type { PageOptions } from './given';

const paidWarning = 'THIS IS A PAID EVENT! Refunds will have to be processed external to this application.';

/** For whoever takes places away. An event that is free by now may have been paid for before. */
export const needsRefunds = (event: Event, attendees: readonly Attendee[]) =>
  !event.isFree || attendees.some(({ booking }) => isPaid(booking.get('status')));

const toResidents = (residents: readonly Resident[], model: Post, event: Event, { vent }: PageOptions) => ({
  vent,
  model,
  event,
  residents: listOf('Corvanta.Student', residents),
  targetResidents: true,
  isApplyAllTargets: true,
  isCreate: true,
});

/** The composer of a message to these attendees. `onEnd` runs when it has been sent or closed. */
export function messageComposer(attendees: readonly Attendee[], event: Event, page: PageOptions, onEnd: () => void) {
  const residents = attendees.filter(isLookedAfter).map(({ resident }) => resident);
  const post = postAbout(event).set({ type: superPostTypeEnum.notice, event_id: event.id });
  function showPostSuccess(sent: Post) {
    onEnd();
    const isWaiting = sent.scheduleAt() === 'ahead';
    const outcome = isWaiting ? 'Post will be sent to selected residents as scheduled' : 'Post has been sent to selected residents';
    void alert(outcome + missed(sent.related('students')?.models ?? [], attendees));
  }
  return new Composer({ ...toResidents(residents, post, event, page), onSubmit: showPostSuccess, onClose: onEnd });
}

/** Whom a message misses although they have tickets: who has moved out or was deactivated since, and guests of other houses. */
function missed(residents: readonly Resident[], attendees: readonly Attendee[]) {
  const addresses = residents.filter(cannotLogIn).map(addressOf);
  const elsewhere = attendees.filter(attendee => !isLookedAfter(attendee));
  const houses = new Set(elsewhere.map(({ resident }) => resident.related('property_id')?.get('name') ?? 'other houses'));
  const whom = [addresses.join(', '), houses.size && `guests from ${[...houses].join(', ')}`].filter(Boolean).join(' or ');
  return whom ? `\nIt does not reach ${whom}.` : '';
}

function cannotLogIn(resident: Resident) {
  const active = memberOf(resident)?.get('active');
  return afterLease(resident) || (active !== undefined && !isOn(active));
}

function addressOf(resident: Resident) {
  const email = memberOf(resident)?.get('email');
  return resident.text('member_name') + (email ? ` <${email}>` : '');
}

/** Asks, with the notice to adjust. The resident is told only of a removal that the server has made. */
export async function removeResident(resident: Resident, event: Event, page: PageOptions) {
  const notice = postAbout(event).set({
    title: `You have been removed from ${event.get('name')}`,
    details: whenAndWhere(event), // They may go on having a place next week.
    type: superPostTypeEnum.alert,
    is_published: 1,
  });
  const composer = new Composer({ ...toResidents([resident], notice, event, page), directPost: true });
  if (await confirmRemoval(resident, event, composer)) await removeAndTell(resident, event, page.vent, () => notify(composer));
}

/** Removes a resident and says how that went. `notify` tells the resident, and returns what there is to add. */
export async function removeAndTell(resident: Resident, event: Event, vent: Emitter, notify = async () => '') {
  try {
    await removeResidentFromEvent(resident, event);
  } catch (problem) {
    getLogger('VESKA.Corvanta').warn('A resident could not be removed', problem);
    return alert('Failed to remove resident from event');
  }
  vent.trigger('trigger:refreshAttendeeList');
  await alert(`Resident has been removed from the event${await notify()}`);
}

/** Returns what there is to say when the notice was not sent. */
async function notify(composer: Composer) {
  if (!composer.hasPicture) return '\nNo notice was sent to them, since it has no picture.';
  return (await composer.send()) ? '' : '\nThe notice to them could not be sent.';
}

async function confirmRemoval(resident: Resident, event: Event, composer: Composer) {
  const own = attendeeLists(event).GOING.filter(attendee => attendee.resident === resident);
  const tickets = ticketsOf(own);
  const loss = `${nameAndPlace(resident)}, ${tickets > 1 ? `loses ${tickets} tickets and ` : ''}cannot book this event again.`;
  const question = dialog({
    title: `Are you sure you want to remove ${resident.get('member_name')} from ${event.get('name')}?`,
    message: needsRefunds(event, own) ? `${loss}\n${paidWarning}` : loss,
    view: composer,
    buttons: ['Yes', 'No'],
    warning: true,
    width: '32rem',
    className: 'removal-question',
    callback(button) {
      // Without a picture there can be no notice, and the removal does not wait for one.
      if (button === 1) void composer.isSound().then(isSound => (isSound || !composer.hasPicture) && question.close());
      else question.close(false);
    },
  });
  return question.promise.then(
    () => true,
    () => false,
  );
}
