/*
 * Edits a summary, the places to share it and photos on the draft that `Sharing` holds, shows them
 * as a preview and publishes them. The controls write to that draft and its photos, and both the
 * preview and `share` first settle the controls, so that they work with the latest input. Until
 * sharing has succeeded, the work is held and leaving the tab asks the question below.
 */
import back from '@tabler/icons/outline/arrow-left.svg?raw';
import eye from '@tabler/icons/outline/eye.svg?raw';
import shareSign from '@tabler/icons/outline/share-3.svg?raw';
import { html, nothing } from 'lit-html';
import { CheckboxListMultiAttributes, TextArea } from '../../../lib/controls';
import { isEmpty, isOn } from '../../../lib/entity';
import { alert, confirm, holdWork, settleWork, showMessage, View, whileSaving } from '../../../lib/views';
import { mayChange } from '../../records';
import { EmbeddedImageGallery } from '../../views';
import { actionBar } from '../../views/action-bar';
import { CorvantaMainEventsTileShareSidePanelView as SharedEvent } from '../../events/shared';
import { closeAction, editsNote, unsavedEdits, type TabOptions } from './given';
import { placesText, sharedText, Sharing, type Photo } from './sharing';

/**
 * The keys are fields of the event, the values are the labels of the boxes. A place added here
 * also belongs in the `report` list of saving.ts, or a copied event would start out as already
 * shared there.
 */
const places = {
  shared_on_website: 'Share on Website Newsfeed',
  shared_on_facebook: 'Share on Corporate Facebook',
  shared_on_mobile_app: 'Share on mobile app',
};

const lossQuestion = {
  title: 'Navigating away from share tab',
  message:
    'You are currently navigating away from the share tab, any changes that have not been shared will be lost ' +
    '(Clicking the share button will save these changes). Do you want to continue?',
  answers: ['Yes', 'No'],
} as const;

/** The "Share" tab: a summary and photos of an event that has taken place, and where they are to be seen. */
export class ShareTab extends View<TabOptions> {
  static override className = 'panel-tab';

  /**
   * The order of these fields matters. They are initialised top to bottom once `super(options)`
   * has returned, so the model has to be there by then, and `summary` and `gallery` read `sharing`
   * and `readonly` from above them.
   */
  private readonly sharing = new Sharing(this.model);
  private readonly readonly = !mayChange(this.model);
  private readonly summary = new TextArea({
    model: this.sharing.draft,
    name: 'post_summary',
    label: 'Post event summary',
    fieldId: 'veska-corvanta-event-share-post-summary-input',
    readonly: this.readonly,
  });
  /**
   * Additions and removals are passed on to `sharing`, whose `chosen` photos are what the preview
   * shows and what `share` requires at least one of.
   */
  private readonly gallery = new EmbeddedImageGallery({ collection: this.sharing.photos, attributeName: 'image', readonly: this.readonly })
    .on('add:image', (_field, _copy, photo: Photo) => this.sharing.add(photo))
    .on('remove:image', (_field, _copy, photo: Photo) => this.sharing.remove(photo));
  private isPreview = false;

  constructor(options: TabOptions) {
    super(options);
    holdWork(this.el, lossQuestion);
  }

  override template() {
    const {
      isPreview,
      sharing: { draft, chosen },
    } = this;
    // During a preview the form is hidden rather than left out, so that its controls stay in place
    // for "Back". Whoever may not change the event gets no "Share" button, but can still preview.
    return html`
      ${editsNote(this.options)}
      <div class="panel-body">
        <div class="stack" ?hidden=${isPreview}>
          ${this.place('summary', () => this.summary)}
          ${this.place('places', () => this.placeBoxes())}
          <fieldset class="veska-control"><legend>Photos</legend>${this.place('gallery', () => this.gallery)}</fieldset>
        </div>
        ${isPreview ? this.place('preview', () => new SharedEvent({ model: draft, photos: chosen })) : nothing}
      </div>
      ${actionBar([
        !this.readonly && { label: 'Share', icon: shareSign, isMain: true, run: () => this.share() },
        { ...(isPreview ? { label: 'Back', icon: back } : { label: 'Preview', icon: eye }), run: () => this.togglePreview() },
        closeAction(this.options.page),
      ])}`;
  }

  private placeBoxes() {
    const {
      readonly,
      sharing: { draft: model },
    } = this;
    return new CheckboxListMultiAttributes({ model, labelName: 'Where to share', modelAttributes: places, readonly }).on(
      'click:options:shared_on_facebook',
      () => this.onShareOnFacebookSelected(),
    );
  }

  /**
   * Runs when the box is switched either way, so the draft is read to ask only when it is now on.
   * A "No" switches it off again in the draft; a "Yes" stores nothing until "Share" is pressed.
   */
  private async onShareOnFacebookSelected() {
    const { draft } = this.sharing;
    if (!isOn(draft.get('shared_on_facebook'))) return;
    const title = 'Are you sure you want to share the current event to the Pelbrook Corporate Facebook page?';
    const isSure = await confirm('If Yes, the event will be shared when the share button is clicked', { title, warning: true });
    if (!isSure) draft.set({ shared_on_facebook: 0 });
  }

  /**
   * Without settling first, the preview could miss what was typed last.
   */
  private async togglePreview() {
    await this.settle();
    this.isPreview = !this.isPreview;
    this.render();
  }

  /**
   * Settling comes first because the checks below read the draft and the chosen photos. The first
   * check that fails ends it with a message, and the question is asked only when all have passed.
   */
  private async share() {
    const { sharing } = this;
    await this.settle();
    if (this.options.hasEdits()) return alert(unsavedEdits);
    if (isEmpty(sharing.draft.get('post_summary'))) return alert('Please add a post summary');
    if (!sharing.chosen.length) return alert('Please attach at least one image');
    if (
      !(await confirm(placesText(sharing.draft), { title: 'You are about to publish this event. Do you wish to continue?', warning: true }))
    )
      return;
    // The order is needed: if this rejects, the next two lines do not run, so the work stays held
    // and no success is shown.
    await whileSaving(this.el, sharing.publish());
    settleWork(this.el);
    showMessage('success', sharedText(sharing.draft));
  }

  /**
   * One after the other: the gallery is settled only when the summary is done, and a failure of
   * the summary stops both the gallery and the caller.
   */
  private async settle() {
    await this.summary.settle();
    await this.gallery.settle();
  }
}
