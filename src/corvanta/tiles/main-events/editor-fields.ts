/*
 * Describes how the event form shows each attribute: its label, width, control and the condition
 * under which it appears. The keys of the field table are attribute names of the event. The editor
 * spreads that table into its form and adds the targets under propertys, because that field
 * depends on the places offered to the person at work. Typed dates go through one shared handler,
 * which writes them to the draft as timestamps.
 */
import { CheckboxListWithMainSwitcher, DatePicker, readMoment, TextField, type FormField } from '../../../lib/controls';
import { listOf, type AnyRecord, type EntityList } from '../../../lib/data';
import { timestampOf } from '../../../lib/entity';
import type { Event } from '../../records';
import type { Property } from '../../places';

const dateFormat = 'DD/MM/YYYY hh:mm A';
const half = { width: 'small-6' };
const third = { width: 'small-4' };
const whole = { width: '' };

/** A date with its time, shown as people write it and held as the server wants it. */
export const dateAndTime = (label: string): FormField => ({
  label,
  width: 'small-6 event-time',
  control: DatePicker,
  dateType: 'datetime',
  dateFormat,
  onInputChange(name: string, text: string, event: AnyRecord) {
    const moment = readMoment(text, dateFormat);
    // 11/03/2090 08:00 PM is set as 2090-03-11 20:00:00. Text that gives no moment sets null, so
    // the draft does not keep the former date behind it.
    event.set({ [name]: moment ? timestampOf(moment) : null });
  },
});

export const publishDate = (label: string): FormField => ({
  ...dateAndTime(label),
  notes: 'Residents see the event from then on, once you have published it.',
  when: (draft: Event) => draft.get('schedule_publish'),
});

/** The properties on offer, of which `returnedCollection` holds the ticked ones. */
export const targetsField = (
  offered: readonly Property[],
  returnedCollection: EntityList<'Corvanta.Property'>,
  readonly = false,
): FormField => ({
  // Templates get no choice of places, and the editor likewise leaves their targets alone when it
  // completes a draft.
  when: (draft: Event) => !draft.isTemplate,
  view: () =>
    new CheckboxListWithMainSwitcher({
      labelName: 'Event targets',
      listClass: 'event-targets',
      collection: listOf('Corvanta.Property', offered),
      returnedCollection,
      textOf: property => property.displayText,
      readonly,
    }),
});

/**
 * Keyed by the attribute that the targets field edits, as the draft's checks return it when no
 * place is left.
 */
export const noTargets = { propertys: 'Please select a Property for this Event.' };

export const editorFields = {
  name: { ...whole, label: 'Title' },
  start: dateAndTime('Start'),
  end: dateAndTime('End'),
  rsvp_deadline: dateAndTime('RSVP deadline'),
  venue: { width: 'small-6 event-time' },
  summary: whole,
  ticket_price: { ...third, control: TextField, pretext: '$' },
  ticket_count: { ...third, placeholder: 'No limit' },
  max_tickets: third,
  event_categories: { ...whole, customCss: 'display: grid; grid-template-columns: repeat(3, 1fr)' },
  post_colour: { ...half, label: 'Colour' },
  terms: whole,
  has_waitlist: { ...whole, label: 'Waitlist when full' },
  custom_question: whole,
  custom_answer_required: { ...whole, label: 'Response required' },
  schedule_publish: { ...whole, label: 'Scheduled publish' },
  publish_date: publishDate('Publish date'),
} satisfies { [name: string]: FormField };
