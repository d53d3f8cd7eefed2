/*
 * Builds the form for a Core event: references on top, then the event's fields with those of its
 * recurring pattern inside. Field settings come from the entity's definition and are refined here.
 * Before a submit the event is passed through `repeatByPattern`. With a heading it looks like a
 * card, and without one it fits into a frame such as that of the calendar's edit view.
 */
import { html, nothing } from 'lit-html';
import { formFieldsOf, References } from '../../admin';
import { fieldIdOf, Form, type FormField, type FormOptions } from '../../controls';
import type { RecordOf } from '../../data';
import { dayOf, entityOf } from '../../entity';
import { repeatByPattern } from '../core-event';

type Event = RecordOf<'Core.Event'>;

export interface CreateEventOptions extends Pick<FormOptions<Event>, 'save' | 'readonly'> {
  model: Event;
  /** With a heading the form is a card of its own; without, it stands in its host's frame. */
  heading?: string;
}

const time = { control: 'DateTimePicker', dateFormat: 'hh:ii', startView: 'day', minView: 'hour', maxView: 'hour' } as const;

/** A Core event with its calendars and its recurring pattern, which is saved with it. */
export class CreateEvent extends Form<Event> {
  constructor({ model, heading, save, readonly }: CreateEventOptions) {
    // One instance goes both to the field settings and into the form's content, so the fields work
    // with the very references that are shown above them.
    const references = new References({});
    const fields = fieldsOf(references);
    super({
      model: withoutEmptyPattern(model),
      formId: 'CalendarExtensionAdminEvent',
      formClass: heading && 'card',
      saveLabel: 'Save Event',
      cancelLabel: readonly ? 'Close' : 'Cancel',
      save,
      // Changes to the event must be made here, ahead of the save, to be stored with it.
      beforeSubmit: event => {
        repeatByPattern(event);
        return true;
      },
      readonly,
      content: form => html`
        ${heading ? html`<h1>${heading}</h1>` : nothing}${form.place('references', () => references)}${form.fields(fields)}`,
    });
  }
}

function fieldsOf(references: References) {
  const own: { [key: string]: FormField } = {
    name: {},
    description: { control: 'TextField' },
    start_date: { fieldClass: 'veska-date-entry' },
    start_time: { ...time, fieldClass: 'veska-time-entry' },
    end_date: { fieldClass: 'veska-date-entry' },
    end_time: { ...time, fieldClass: 'veska-time-entry' },
    is_full_day_event: {},
    is_recurring: {},
    recurring_pattern_id: { cellSettings: patternCells() },
    calendars: { control: 'SelectBox', fieldId: 'CalendarExtensionAdminEventCalendar', tooltip: 'The Calendar/s for your event' },
  };
  // The keys of `own` decide which fields appear and in what order. Settings given here win over
  // the usual ones, so an empty object means the usual field unchanged.
  const usual = formFieldsOf(entityOf('Core.Event'), Object.keys(own), { kind: 'create', references });
  return Object.fromEntries(Object.entries(own).map(([key, settings]) => [key, { ...usual[key], ...settings }]));
}

function patternCells() {
  // Bounds the `until` field from today to the same day two years on, counted when the form is
  // built. From 29 February it rolls over to 1 March, as that later year has no such day.
  const last = new Date();
  last.setFullYear(last.getFullYear() + 2);
  const cells = {
    recurring_type: { fieldClass: 'veska-core-recurring_pattern-recurring_type' },
    interval: {},
    count: {},
    until: { fieldClass: 'veska-date-entry', startDate: dayOf(), endDate: dayOf(last) },
  };
  // The id comes first in the spread, so a cell could replace it with one of its own.
  return Object.fromEntries(Object.entries(cells).map(([key, own]) => [key, { fieldId: fieldIdOf('RecurringPattern', key), ...own }]));
}

/** A caller may attach an empty pattern; it would stand in the form as one that has been added. */
function withoutEmptyPattern(event: Event) {
  const pattern = event.related('recurring_pattern_id');
  // A pattern that is stored, or that has a type, stays. The removal is silent, so listeners to
  // the event do not take it for an edit.
  return pattern?.isNew() && !pattern.get('recurring_type') ? event.unset('recurring_pattern_id', { silent: true }) : event;
}
