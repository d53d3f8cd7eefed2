/*
 * Lets staff look at an event, change its picture, preview its card and save, publish or unpublish
 * it. The picture goes into a draft, and the event itself changes only through the save functions
 * that store calls. Every button that saves takes the same path: store refuses while another tab
 * has edits, send settles the picker, saves, reports and sees to the reminder, and store then
 * redraws. Errors by field come back through store, which splits them between the picker and a
 * list on this tab.
 */
import back from '@tabler/icons/outline/arrow-left.svg?raw';
import check from '@tabler/icons/outline/check.svg?raw';
import unpublishSign from '@tabler/icons/outline/eye-off.svg?raw';
import eye from '@tabler/icons/outline/eye.svg?raw';
import publishSign from '@tabler/icons/outline/send.svg?raw';
import { html, nothing } from 'lit-html';
import { Refused } from '../../../lib/data';
import { isOn } from '../../../lib/entity';
import { alert, holdWork, settleWork, showMessage, View, whileSaving } from '../../../lib/views';
import { mayChange, type Event } from '../../records';
import { EmbeddedImage } from '../../views';
import { actionBar } from '../../views/action-bar';
import { CorvantaMainEventsTileDetailsSidePanelView as EventCard } from '../../events/card';
import { fullTime } from '../../events/card/wording';
import { followPublishing, updateReminder } from '../../events/reminders';
import { closeAction, editsNote, unsavedEdits, type TabOptions } from './given';
import { publish, saveDetails, unpublish } from './publishing';

const ticketsHidden = 'Residents who have booked it do not see their tickets until it is published again.';
const notReported = 'Reports leave out its attendance and income until it is published again.';

type Save = (event: Event, draft: Event) => Promise<unknown>;

/** The "Details" tab: the event's picture, the card that residents will see, and publishing. */
export class DetailsTab extends View<TabOptions> {
  static override className = 'panel-tab';

  /**
   * A copy, so that a picture that was picked but not saved does not show up elsewhere.
   */
  private readonly draft = this.model.copy();
  private readonly isEditable = mayChange(this.model);
  private readonly picker = new EmbeddedImage({
    model: this.draft,
    attributeName: 'feature_image',
    fieldId: 'CorvantaMainEventsTileDetailsSidePanelFeatureImage',
    readonly: !this.isEditable,
    required: !this.model.isTemplate, // Only with a picture can it be published.
  });
  private isPreview = false;
  /** What is wrong with fields that stand on another tab. */
  private faults: readonly string[] = [];

  constructor(options: TabOptions) {
    super(options);
    // Marks the element as holding unsaved work until settleWork is called after a save.
    holdWork(this.el); // A picked picture.
  }

  override template() {
    const { isEditable, isPreview, model: event } = this;
    const mayPublish = isEditable && !event.isTemplate;
    const isPublished = isOn(event.get('is_published'));
    // The picker is hidden during the preview and not taken out, so the picked picture survives.
    // Save is the main button only where Publish is not offered.
    return html`
      ${editsNote(this.options)}
      <div class="panel-body stack">
        <header class="toolbar"><h2>${event.displayText}</h2>${standing(event)}</header>
        <div ?hidden=${isPreview}>${this.place('picker', () => this.picker)}</div>
        ${isPreview ? this.place('preview', () => this.preview()) : nothing}
        ${this.faults.length ? html`<div class="form-errors" role="alert">${this.faults.join('\n')}</div>` : nothing}
      </div>
      ${actionBar([
        isEditable &&
          !isPreview && { label: 'Save', icon: check, isMain: !mayPublish || isPublished, run: () => this.store(saveDetails, 'saved') },
        !isPreview && { label: 'Preview', icon: eye, run: () => this.showPreview(true) },
        mayPublish && !isPublished && { label: 'Publish', icon: publishSign, isMain: true, run: () => this.store(publish, 'published') },
        mayPublish && isPublished && { label: 'Unpublish', icon: unpublishSign, run: () => this.store(unpublish, 'unpublished') },
        isPreview ? { label: 'Back', icon: back, run: () => this.showPreview(false) } : closeAction(this.options.page),
      ])}`;
  }

  private preview() {
    // Another copy, which carries the picked picture, so the card shows what would be saved
    // without touching the event.
    const model = this.model.copy().set({ _feature_image: this.picker.image });
    return new EventCard({ model, vent: this.options.page.vent, expanded: true, isLoggedOut: true });
  }

  private showPreview(isPreview: boolean) {
    this.isPreview = isPreview;
    this.render();
  }

  /** The buttons follow the event, which changes only when the server has agreed. */
  private async store(save: Save, done: string) {
    // Saving now would leave the edits of another tab behind, so staff are told and nothing is
    // sent.
    if (this.options.hasEdits()) return alert(unsavedEdits);
    this.faults = [];
    try {
      await whileSaving(this.el, this.send(save, done));
      // Reached only after success; a failed save still counts as unsaved work.
      settleWork(this.el);
    } catch (problem) {
      // Only a refusal carries errors by field. After a lost connection, for instance, the list
      // stays empty.
      const { feature_image, ...others } = problem instanceof Refused ? problem.errors : ({} as Refused['errors']);
      this.faults = Object.values(others);
      if (feature_image) {
        // The picker must be visible again before its input can take the focus.
        this.showPreview(false);
        this.picker.el.querySelector('input')?.focus();
      }
      // Passed on, so that whoever ran the button learns of the failure too.
      throw problem;
    } finally {
      this.redraw();
    }
  }

  /** Its reminder belongs to the save: a second press or a link may not overtake it. It says itself what went wrong with it. */
  private async send(save: Save, done: string) {
    // A picture still in progress has to arrive in the draft before the draft is saved.
    await this.picker.settle();
    // Taken before the save, because the reminder is updated by comparing the old event with the
    // new one.
    const before = this.model.copy();
    await save(this.model, this.draft);
    const isOver = this.model.hasFinished();
    // Only unpublishing an event with attendees costs something. With 12 guests, a finished event
    // gets the note on reports and a coming one the note on tickets; with 0 guests there is none.
    const loss = save === unpublish && this.model.get('attendee_count') && (isOver ? notReported : ticketsHidden);
    const note = save === publish && isOver ? 'It is over already.' : loss;
    showMessage('success', `The event has been ${done}.${note ? `\n${note}` : ''}`);
    // A plain save only adjusts the reminder, while publishing and unpublishing decide whether
    // there is to be one.
    await (save === saveDetails ? updateReminder(this.model, before) : followPublishing(this.model));
  }
}

/**
 * The order matters: a template is named as such whatever its other fields say, and a published
 * event whose day of showing has not come is given that date instead of "Published".
 */
function standing(event: Event) {
  const badge = (look: string, text: string) => html`<span class="badge" data-look=${look}>${text}</span>`;
  if (event.isTemplate) return badge('brand', 'Template');
  if (!isOn(event.get('is_published'))) return badge('warn', 'Not published');
  return event.isShown ? badge('good', 'Published') : badge('brand', `Shown from ${fullTime(event.get('publish_date'))}`);
}
