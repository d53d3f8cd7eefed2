import library from '@tabler/icons/outline/books.svg?raw';
import applySign from '@tabler/icons/outline/calendar-plus.svg?raw';
import check from '@tabler/icons/outline/check.svg?raw';
import copySign from '@tabler/icons/outline/copy.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import { html, nothing } from 'lit-html';
import { focusRefused, Form, settle, type Control } from '../../../lib/controls';
import { beforeAnyChange, briefly, listOf } from '../../../lib/data';
import { isEmpty, isSame, timestampOf } from '../../../lib/entity';
import { confirm, isBeingSaved, mayLeave, settleWork, showMessage, touch, View } from '../../../lib/views';
import { whenAndWhere } from '../../events/card/wording';
import { endsWithinADay, lengthOf, startAt } from '../../events/dates';
import { dropReminders, scheduledPosts, updateReminder } from '../../events/reminders';
import { mayChange, type Event } from '../../records';
import { shared } from '../../state';
import { sharedBeyond, targetsOf } from '../../targets';
import { actionBar } from '../../views/action-bar';
import { lockedNote } from '../../views/locked-note';
import { attendeeLists } from './attendance';
import { addToLibrary, applyTemplate, askForCopy } from './copies';
import { editorFields, noTargets, targetsField } from './editor-fields';
import { closeAction, ownerOn, type PageOptions, type TabOptions } from './given';
import { isNewDayMeant, untoldGuests } from './moving';
import { needsRefunds } from './notices';
import { aimAt, createEvent, enterInLibrary, saveEvent } from './saving';

const removalQuestion = 'Do you want to remove this event?';
const withoutImage =
  'This event does not have a feature image and closing it will delete the current event unless you add a valid feature image.';

/** The "Event" tab. The form's draft is the working copy: the event itself changes only when it is saved. */
export class CorvantaMainEventsTileEventSidePanelView extends View<TabOptions> {
  static override className = 'panel-tab';

  private readonly isEditable = mayChange(this.model);
  private readonly offered = offeredTargets(this.options);
  private readonly targets = listOf('Corvanta.Property', firstTargets(this.options));
  /** The targets as they are stored. An event may have others too, which this person does not see. */
  private storedTargets = this.model.isNew() ? undefined : this.targetIds;
  private readonly form = new Form({
    model: this.model,
    className: 'panel-body',
    fields: { ...editorFields, propertys: targetsField(this.offered, this.targets, !this.isEditable) },
    readonly: !this.isEditable,
    saveLabel: false,
    cancelLabel: false,
    beforeSubmit: draft => this.check(draft),
    save: draft => this.send(draft),
  });
  /** How long the event lasts, wherever its start moves. Unknown while an end on another day waits for its start. */
  private minutes: number | undefined = lengthOf(this.model);

  private get draft() {
    return this.form.draft;
  }
  private get vent() {
    return this.options.page.vent;
  }
  private get targetIds() {
    return this.targets.models.map(({ id }) => Number(id)).sort();
  }

  constructor(options: TabOptions) {
    super(options);
    this.listenTo(this.form, 'trigger:formChange', this.followChange);
    this.listenTo(this.vent, 'select:fullcalendar:dates:reflow', this.takeSelection);
    if (this.model.isNew() && this.model.get('name')) touch(this.form.el); // A copy, which nobody has stored yet.
    this.listenTo(this.model, 'sync', this.takeSaved);
  }

  override template() {
    const { isEditable, model: event } = this;
    const isStored = !event.isNew();
    const sharing = isStored && isEditable ? sharedBeyond(this.options.page.scopedProperties, event) : undefined;
    return html`
      ${isEditable ? nothing : lockedNote(event)}
      ${sharing ? html`<p class="panel-note">This event is ${sharing}.</p>` : nothing}
      ${this.place('form', () => this.form)}
      ${actionBar([
        isEditable && { label: isStored ? 'Save' : 'Create', icon: check, isMain: true, run: () => this.save() },
        isStored && isEditable && { label: 'Delete', icon: trash, run: () => this.remove(removalQuestion) },
        isStored && !event.isTemplate && { label: 'Copy', icon: copySign, run: () => this.use(event => this.copy(event)) },
        isStored && !event.isTemplate && { label: 'Add to library', icon: library, run: () => this.use(addToLibrary) },
        isStored &&
          event.isTemplate && {
            label: 'Apply',
            icon: applySign,
            isMain: !isEditable,
            run: () => this.use(event => applyTemplate(event, this.options.page)),
          },
        { ...closeAction(this.options.page), run: () => this.close() },
      ])}`;
  }

  /** While the event is open here, residents book and pay, and a colleague may add the picture. Without an answer it counts as it was. */
  private readAgain() {
    return this.model.fetch({}, briefly()).catch(() => {});
  }

  private async check(draft: Event) {
    this.complete(draft); // First: a house that a colleague has added since is no house that was unticked here.
    if (!this.model.isNew() && draft.get('ticket_count') !== this.model.get('ticket_count')) await this.readAgain();
    return (await isNewDayMeant(this.model, draft)) && isQuestionMeant(this.model, draft);
  }

  private complete(draft: Event) {
    draft.set({ custom_question_required: isEmpty(draft.get('custom_question')) ? 0 : 1 });
    if (draft.isTemplate || isSame(this.targetIds, this.storedTargets)) return;
    const targets = [...this.targets.models, ...targetsElsewhere(this.model)];
    draft.checks = () => (targets.length ? undefined : noTargets);
    aimAt(draft, targets);
  }

  /** Makes something from the event as it stands in the form. It waits for a field that holds back what was typed, and would lack that. */
  private async use(make: (event: Event) => unknown) {
    if (!(await settle(this.form.el))) return focusRefused(this.form.el);
    const event = this.draft.copy();
    this.complete(event);
    return make(event);
  }

  private async save() {
    const wasNew = this.model.isNew();
    if (!(await this.form.onSubmit())) return;
    this.targets.reset(ownTargets(this.model));
    this.storedTargets = this.targetIds;
    if (wasNew && this.model.isTemplate) await enterInLibrary(this.model);
    this.vent.trigger('trigger:refetchEvents');
    if (this.isDestroyed) return;
    this.vent.trigger('change:sidepanel:datetime:picker', this.model.get('start'));
    if (wasNew) this.vent.trigger('moveTo:sidepanel', 'details');
  }

  /** Its reminder belongs to the save: until that has followed, no other tab can withdraw the event. */
  private async send(draft: Event) {
    const before = this.model.copy();
    await (before.isNew() ? createEvent(draft) : saveEvent(draft));
    const isMoved =
      (['start', 'venue'] as const).some(key => !isSame(before.get(key), draft.get(key))) ||
      ownTargets(before).some(house => !draft.isOfferedAt(house));
    showMessage('success', ['The event has been saved.', isMoved && untoldGuests(before)].filter(Boolean).join('\n'));
    // Taken over first: while the reminder follows, another tab may read the event.
    if (!before.isNew()) await updateReminder(this.model.take(draft), before);
  }

  private async remove(title: string, isNeeded = () => true) {
    await this.readAgain();
    if (!isNeeded() || !(await confirm(whatGoes(this.model, this.options.page), { title, warning: true }))) return;
    const posts = await scheduledPosts(this.model); // Once it has gone, a server may no longer know which were about it.
    await this.model.destroy();
    showMessage('success', 'The event has been deleted.');
    settleWork(this.el);
    this.vent.trigger('trigger:refetchEvents');
    if (!this.isDestroyed) this.vent.trigger('click:sidepanel:close:button');
    await dropReminders(posts);
  }

  private async close() {
    if (!(await mayLeave(this.el))) return;
    this.vent.trigger('click:sidepanel:close:button');
    const isIncomplete = () => this.isEditable && !this.model.isNew() && !this.model.isShown && !this.model.get('feature_image');
    if (isIncomplete()) await this.remove(`${withoutImage} ${removalQuestion}`, isIncomplete);
  }

  private async copy(event: Event) {
    const copy = await askForCopy(event);
    if (!copy) return;
    settleWork(this.el); // The copy has what was typed.
    this.vent.trigger('click:sidepanel:close:button').trigger('click:button:fullcalendar:addevent', copy);
  }

  private followChange({ name }: Control) {
    const start = this.draft.get('start');
    if (name === 'end') this.minutes = endsWithinADay(this.draft) ? lengthOf(this.draft) : undefined;
    if (name !== 'start' || !start) return;
    this.minutes ??= lengthOf(this.draft);
    startAt(this.draft, start, this.minutes, this.model);
    this.vent.trigger('change:sidepanel:datetime:picker', start);
  }

  /** Takes over what another tab has changed, under what was typed here. */
  private takeSaved() {
    this.draft.set(this.model.copy().attributes, { fromServer: true, sentAt: beforeAnyChange });
    // An end that was typed here may still wait for its start.
    if (this.draft.get('end') === this.model.get('end')) this.minutes = lengthOf(this.draft);
  }

  private takeSelection(from: Date, to: Date) {
    if (!this.isEditable || isBeingSaved(this.form.el) || !this.el.checkVisibility()) return;
    const start = timestampOf(from);
    const minutes = lengthOf(this.draft.set({ start, end: timestampOf(to) }));
    startAt(this.draft, start, minutes, this.model);
    // Whole days say when the event is, but not yet how long it lasts.
    if (endsWithinADay(this.draft)) this.minutes = minutes;
    touch(this.form.el);
  }
}

/** Names the event: by the time of the question another one may be open. */
function whatGoes(event: Event, page: PageOptions) {
  const tickets = event.get('attendee_count');
  const { GOING, REMOVED } = attendeeLists(event);
  const refunds = needsRefunds(event, GOING) ? ', and refund them' : '';
  const loss = event.hasFinished() ? 'Reports lose its attendance and income.' : `Write to its attendees first${refunds}.`;
  const when = !event.isTemplate && whenAndWhere(event);
  const sharing = sharedBeyond(page.scopedProperties, event);
  const what = [event.displayText, when, ownerOn(page, event), sharing].filter(Boolean).join(', ');
  const removed = REMOVED.filter(({ booking }) => booking.get('transaction_id')).length; // Only their bookings tell of these payments.
  const lines = [tickets && `${tickets} attending. ${loss}`, removed && `Removed after paying: ${removed}. Refund them first.`];
  return ['If Yes, the event will be permanently removed', what, ...lines].filter(Boolean).join('\n');
}

/** The answers name no question: "No" to "Any allergies?" would be read as an answer to whatever is asked now. */
async function isQuestionMeant(event: Event, draft: Event) {
  const question = event.get('custom_question');
  const answers = attendeeLists(event).GOING.filter(({ booking }) => booking.get('custom_answer')).length;
  if (!question || !answers || question === draft.get('custom_question')) return true;
  const message = `Residents who have answered “${question}”: ${answers}\nTheir answers stay in the report, but no longer under this question.`;
  return confirm(message, { title: 'Do you want to change the question?', warning: true });
}

const ownTargets = (event: Event) => shared.currentProperties.models.filter(property => event.isOfferedAt(property));

/** Places of a stored event that this person does not look after, and so cannot untick. */
const targetsElsewhere = (event: Event) => (event.isNew() ? [] : targetsOf(event).filter(({ id }) => !shared.currentProperties.get(id)));

/** A stored event keeps the places that lie outside the page. */
const offeredTargets = ({ page, model }: TabOptions) => [
  ...new Set([...page.scopedProperties, ...(model.isNew() ? [] : ownTargets(model))]),
];

/** A new event is for all places of the page; a copy for those among them that its original had. */
function firstTargets(options: TabOptions) {
  const offered = offeredTargets(options);
  const own = offered.filter(property => options.model.isOfferedAt(property));
  return own.length || !options.model.isNew() ? own : offered;
}
