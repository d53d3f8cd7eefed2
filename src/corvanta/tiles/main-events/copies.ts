/*
 * Makes new events out of existing ones: a copy on another date, a library template, or an event
 * from a template. All three begin with unsavedCopyOf, so the source is not changed. The plain
 * copy is returned unstored for the caller to go on with, while the other two are stored here
 * through createEvent. Checks come before storing, and invalid details are answered with the same
 * alert.
 */
import { html } from 'lit-html';
import { focusRefused, Form, settle, type Control } from '../../../lib/controls';
import { listOf } from '../../../lib/data';
import { alert, confirm, dialog, onEnter, showMessage, View } from '../../../lib/views';
import { formatted } from '../../events/card/wording';
import { lengthOf, startAt } from '../../events/dates';
import type { Event } from '../../records';
import { shared } from '../../state';
import { DateTimePicker } from '../../views';
import { dateAndTime, noTargets, publishDate, targetsField } from './editor-fields';
import type { PageOptions } from './given';
import { aimAt, createEvent, enterInLibrary, unsavedCopyOf } from './saving';

/**
 * Buttons are counted from 1, so Copy is 1 in the callbacks and in the selector below.
 */
const copyDialog = { title: 'Copy event to...', buttons: ['Copy', 'Cancel'], escKey: true };
const copyButtonOf = (question: Element) => question.querySelector<HTMLElement>('[data-index="1"]')!;

/** Returns the event on the date that the person picks, not yet stored; nothing when they cancel. */
export async function askForCopy(event: Event) {
  const copy = unsavedCopyOf(event);
  // The picker in the dialog writes straight into the copy, which is why the start is read from
  // there afterwards.
  const question = dialog({
    ...copyDialog,
    view: new CopyEventDialogView({ model: copy }),
    callback(button, el) {
      // Closing with false rejects the promise, and a plain close resolves it. Copy first waits
      // for the fields to settle and keeps the dialog open if one of them refuses its input.
      if (button !== 1) question.close(false);
      else void settle(el).then(isWhole => (isWhole ? question.close() : focusRefused(el)));
    },
  });
  // Enter presses the button itself and so takes the same path with the same checks.
  onEnter(question.el, () => copyButtonOf(question.el).click());
  const isConfirmed = await question.promise.then(
    () => true,
    () => false,
  );
  if (!isConfirmed) return;
  const start = copy.get('start');
  if (!start) return void tellInvalid();
  // The length comes from the original: without it the copy would keep an end that belongs to the
  // old date.
  return startAt(copy, start, lengthOf(event)).set({ name: `Copy ${event.get('name')}` });
}

class CopyEventDialogView extends View<{ model: Event }> {
  static override className = 'stack';

  override template() {
    return html`
      <p>Please select the date you wish to copy the event to.</p>
      ${this.place('start', () => new DateTimePicker({ model: this.model, dateAttribute: 'start', labelName: 'Start Date' }))}`;
  }
}

export async function addToLibrary(event: Event) {
  // A template belongs to no property, so the targets are emptied before it is checked.
  const template = aimAt(unsavedCopyOf(event), []).set({ is_library: 1 });
  if (!(await confirm('', { title: 'Do you want to add this event to the Pelbrook Event Library?' }))) return;
  if (!template.isValid()) return tellInvalid();
  // The event must be stored first, since the library entry is made from what the server returned.
  await enterInLibrary(await createEvent(template));
  showMessage('success', 'The event has been added to the library.');
}

/** The dialog stays, with all that was entered, until the new event is stored. */
export function applyTemplate(template: Event, page: PageOptions) {
  const view = new ApplyEventLibraryDialogView(template, page);
  const open = dialog({
    ...copyDialog,
    view,
    width: '36rem',
    callback(button, el) {
      if (button === 1) void view.onSubmit(copyButtonOf(el));
      // False keeps the dialog open for Copy; the form's own event closes it once the save has
      // succeeded.
      return button !== 1;
    },
  });
  view.on('trigger:formSubmit', (event: Event) => {
    open.close();
    showMessage('success', `The event has been added to the calendar on ${longDay(event.get('start'))}, unpublished.`);
  });
}

class ApplyEventLibraryDialogView extends Form<Event> {
  constructor(template: Event, { scopedProperties }: PageOptions) {
    // A lone property on the page is chosen in advance. With several, staff must pick, or the
    // check for targets fails.
    const targets = listOf('Corvanta.Property', scopedProperties.length === 1 ? scopedProperties : []);
    const fields = {
      name: { label: 'Title', placeholder: 'Title', width: '' },
      start: dateAndTime('Start Date'),
      end: dateAndTime('End Date'),
      rsvp_deadline: dateAndTime('Cutoff Date'),
      propertys: targetsField(shared.currentProperties.models, targets),
      publish_date: publishDate('Publish Date'),
    };
    super({
      model: unsavedCopyOf(template).set({ is_library: 0 }),
      content: form => html`<p>Please select the dates for this new event.</p>${form.fields(fields)}`,
      saveLabel: false,
      cancelLabel: false,
      async beforeSubmit(draft) {
        // A function, so that targets and start are judged as they are at each check. An empty
        // start is not called past.
        draft.checks = () => ({ ...(targets.length ? {} : noTargets), ...(draft.get('start') && !draft.beforeStart() ? pastStart : {}) });
        if (!aimAt(draft, targets.models).isValid()) await tellInvalid();
        return true;
      },
      save: createEvent,
    });
    // Measured once on the template, because the draft's own dates change as staff type.
    const minutes = lengthOf(template);
    // Only a new start moves the other dates. An end that is edited afterwards stays as entered.
    this.on('trigger:formChange', ({ name }: Control) => {
      const start = this.draft.get('start');
      if (name === 'start' && start) startAt(this.draft, start, minutes);
    });
  }
}

/**
 * Gives, for example, "Friday 5 March 2027".
 */
const longDay = formatted('dddd D MMMM YYYY');
/** A template keeps the dates of the event that it was made from, mostly of one that is over. */
const pastStart = { start: 'Start must not be in the past' };

const tellInvalid = () => alert('', { title: 'Event details are invalid. Please make sure they are correct.' });
