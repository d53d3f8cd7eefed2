import { html, nothing } from 'lit-html';
import { ComboButtons, Form, settle } from '../../../lib/controls';
import type { AnyList } from '../../../lib/data';
import { isOn } from '../../../lib/entity';
import type { Post } from '../../records';
import { EmbeddedImage } from '../../views';
import { shrinkFeatureImage } from '../image-resize';
import { problemsOf, usualSchedule } from './drafts';
import { onlyTarget, scheduleFields, targetChecklist, type Aim } from './fields';

/** The fields that a type of post has no use for. */
const unusedBy: { [type: string]: readonly ('link_title' | 'hyperlink' | 'coupon_code')[] } = {
  notice: ['coupon_code'],
  alert: ['link_title', 'hyperlink', 'coupon_code'],
};

interface Layout {
  /** Without it the form asks for no targets. */
  aim?: Aim;
  hasSchedule: boolean;
  readonly: boolean;
}

/** The fields of a post. Its `draft` is the working post; saving is the composer's business. */
export class PostForm extends Form<Post> {
  private readonly picture: EmbeddedImage;

  constructor(
    private readonly received: Post,
    private readonly layout: Layout,
  ) {
    super({
      model: received,
      className: 'post-form',
      saveLabel: false,
      cancelLabel: false,
      readonly: layout.readonly,
      content: () => this.content(),
      beforeSubmit: () => false, // Enter in an alert's title, its only line of text, would store the post aimed at nobody.
      lossQuestion: { message: 'Do you want to discard your changes to this post?' },
    });
    const { draft } = this;
    this.picture = new EmbeddedImage({ model: draft, attributeName: 'feature_image', required: true, readonly: layout.readonly });
    draft.checks = () => problemsOf(draft, received);
    if (draft.isNew()) draft.set({ push_to_mobile_os: 1, push_to_mobile_app: 1, ...received.attributes }, { silent: true });

    this.on('trigger:formChange', ({ name }) => name === 'is_scheduled' && this.toggleScheduleDate());
    this.listenTo(draft, 'change:type', this.switchPostType);
  }

  /** Ends when the draft holds all that was entered, with a picture that is small enough. */
  async settle() {
    await settle(this.el);
    await this.picture.settle();
    await shrinkFeatureImage(this.draft);
  }

  /** Says what is wrong beside its field, and answers whether nothing is. `sent` makes of the draft what is to be saved. */
  async isSound(sent = (draft: Post) => draft) {
    await this.settle();
    const all = sent(this.draft).validate() ?? {};
    this.draft.refuse(all); // From it the picture, which is no control, hears what is wrong.
    const { feature_image: ofPicture, ...errors } = all;
    this.showErrors(errors);
    if (ofPicture) this.picture.el.querySelector('input')?.focus();
    return !ofPicture && !Object.keys(errors).length && !this.controls.some(control => control.hasError);
  }

  /** What was typed into a field that goes out of sight is not sent. */
  private switchPostType() {
    for (const key of this.unused) this.draft.set({ [key]: this.received.get(key) }, { silent: true });
  }

  /** A draft that has lain for a while would offer a start in the past. */
  private toggleScheduleDate() {
    const schedule = this.draft.scheduleAt();
    if (schedule && schedule !== 'ahead' && !isOn(this.received.get('is_scheduled'))) this.draft.set(usualSchedule());
  }

  private get unused() {
    return unusedBy[this.draft.get('type') ?? ''] ?? [];
  }

  private content() {
    const { aim, hasSchedule } = this.layout;
    const ifUsed = (key: (typeof this.unused)[number]) => (this.unused.includes(key) ? nothing : this.field(key));
    return html`
      <div class="post-cover">
        ${this.place('picture', () => this.picture)}
        <div class="veska-form">${this.field('type', { control: ComboButtons, required: false })}${this.field('title')}${this.field('details')}</div>
      </div>
      ${this.unused.includes('link_title') ? nothing : html`<div class="post-pair">${ifUsed('link_title')}${ifUsed('coupon_code')}</div>`}
      ${ifUsed('hyperlink')}
      ${hasSchedule ? this.field('is_scheduled', { label: 'Schedule' }) : nothing}
      ${hasSchedule ? this.schedule() : nothing}
      <div class="post-pair">
        <fieldset class="tick-list">
          <legend>Settings</legend>
          ${this.field('show_title', { label: 'Show the title', inputFirst: true })}
          ${this.field('push_to_mobile_os', { inputFirst: true })}
          ${this.field('push_to_mobile_app', { inputFirst: true })}
        </fieldset>
        ${aim ? this.targets(aim) : nothing}
      </div>`;
  }

  /** "Closed until the end of the month" needs one, and nobody would think of it. */
  private schedule() {
    if (isOn(this.draft.get('is_scheduled'))) return scheduleFields(this);
    const isNotice = this.draft.get('type') === 'notice' && !isOn(this.draft.get('is_library'));
    return isNotice ? html`<p class="notes">Without one, a notice may be gone after a week.</p>` : nothing;
  }

  private targets(aim: Aim) {
    const { available, selected }: { available: AnyList; selected: AnyList } = aim;
    const only = onlyTarget(aim);
    const elsewhere = selected.models.filter(({ id }) => !available.get(id)).map(target => target.displayText);
    const isForResidents = !this.received.isNew() && !this.received.get('propertys')?.length;
    return html`
      <div class="post-targets">
        ${only ? html`<fieldset class="tick-list"><legend>Post targets</legend><p>${only.displayText}</p></fieldset>` : targetChecklist(this, aim, this.layout.readonly)}
        ${elsewhere.length ? html`<small class="quiet">Also goes to ${elsewhere.join(', ')}</small>` : nothing}
        ${isForResidents ? html`<small class="quiet">This post reaches its residents already. A ticked property shows it to everybody there.</small>` : nothing}
      </div>`;
  }
}
