import type { Event } from '../../records';
import { superTicketStatusEnum } from '../../values';

/** All that decides what a resident can do about an event. */
export interface Situation {
  isGoing: boolean;
  isRemoved: boolean;
  isWaiting: boolean;
  isFull: boolean;
  hasWaitlist: boolean;
  isBeforeDeadline: boolean;
  isBeforeStart: boolean;
}

export interface BookButton {
  label: string;
  classes: string;
  /** What a press raises. A button without one says how things stand, and the closed card says the same. */
  press?: 'trigger:startEventTransaction' | 'trigger:joinWaitlist';
  /** What the closed card says instead, where the button says what to do. */
  state?: string;
}

export interface LeaveLink {
  label: string;
  press: 'trigger:leaveEvent' | 'trigger:leaveWaitlist';
}

type Rule<Outcome> = Outcome & { when(it: Situation): boolean };

const bookButtons: Rule<BookButton>[] = [
  { when: it => it.isGoing, label: 'Going', classes: 'disabled going' },
  { when: it => it.isRemoved, label: 'Removed', classes: 'disabled removed' },
  { when: it => it.isFull && it.hasWaitlist && it.isWaiting, label: 'In Waitlist', classes: 'waitlist disabled' },
  {
    when: it => it.isFull && it.hasWaitlist,
    label: 'Join Waitlist',
    classes: 'waitlist',
    press: 'trigger:joinWaitlist',
    state: 'Waitlist Open',
  },
  { when: it => it.isFull, label: 'Event Full', classes: 'disabled full' },
  {
    when: it => it.isBeforeDeadline && it.isWaiting,
    label: 'Get Tickets',
    classes: '',
    press: 'trigger:startEventTransaction',
    state: 'Place Free',
  },
  { when: it => it.isBeforeDeadline, label: 'Get Tickets', classes: '', press: 'trigger:startEventTransaction' },
  // Who has waited may take a place that comes free after the deadline.
  {
    when: it => it.hasWaitlist && it.isWaiting && it.isBeforeStart,
    label: 'Get Tickets',
    classes: 'waitlist',
    press: 'trigger:startEventTransaction',
    state: 'Place Free',
  },
  { when: () => true, label: 'Closed', classes: 'disabled deadline' },
];

const leaveLinks: Rule<LeaveLink>[] = [
  { when: it => it.isGoing && it.isBeforeDeadline, label: 'Remove me from this event', press: 'trigger:leaveEvent' },
  { when: it => it.isWaiting, label: 'Leave Waitlist', press: 'trigger:leaveWaitlist' },
];

export const bookButton = (situation: Situation): BookButton => bookButtons.find(({ when }) => when(situation))!;
export const leaveLink = (situation: Situation): LeaveLink | undefined => leaveLinks.find(({ when }) => when(situation));

export const situationOf = (event: Event, now = new Date()): Situation => ({
  isGoing: event.isAttending,
  isRemoved: event.get('attendance_status') === superTicketStatusEnum.REMOVED,
  isWaiting: event.get('attendance_status') === superTicketStatusEnum.WAITLISTED,
  isFull: event.isFull,
  hasWaitlist: !!event.get('has_waitlist'),
  isBeforeDeadline: event.beforeDeadline(now),
  isBeforeStart: event.beforeStart(now),
});
