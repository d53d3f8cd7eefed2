import back from '@tabler/icons/outline/arrow-left.svg?raw';
import undo from '@tabler/icons/outline/arrow-back-up.svg?raw';
import books from '@tabler/icons/outline/books.svg?raw';
import check from '@tabler/icons/outline/check.svg?raw';
import copy from '@tabler/icons/outline/copy.svg?raw';
import eye from '@tabler/icons/outline/eye.svg?raw';
import eyeOff from '@tabler/icons/outline/eye-off.svg?raw';
import pencil from '@tabler/icons/outline/pencil.svg?raw';
import plane from '@tabler/icons/outline/send.svg?raw';
import trash from '@tabler/icons/outline/trash.svg?raw';
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { listOf, recordOf, vent, type Emitter, type EntityList } from '../../../lib/data';
import { isOn, type Errors, type Row } from '../../../lib/entity';
import { getLogger } from '../../../lib/log';
import {
  alert,
  busy,
  confirm,
  giveUp,
  isFocusLost,
  mayLeave,
  reportFailure,
  settleWork,
  showMessage,
  View,
  whenFree,
  whileSaving,
} from '../../../lib/views';
import { mayChange, type Event, type Post } from '../../records';
import type { Property } from '../../places';
import { creatorKeys } from '../../shared-fields';
import { nameAndPlace, shared } from '../../state';
import { sharedBy, targetsOf } from '../../targets';
import { featureImageProblem } from '../../values';
import { actionBar, type Action } from '../../views/action-bar';
import { lockedNote } from '../../views/locked-note';
import { PostCard } from '../card';
import { enterInLists, type PostFormOptions } from '../create-post';
import { askToApply } from './apply-dialog';
import { controlsFor, mainOf, type ControlName, type Mode } from './controls';
import { draftFrom, libraryCopyOf, publishedNow } from './drafts';
import type { Aim } from './fields';
import { PostForm } from './post-form';
import './composer.css';

declare module '../../../lib/data/bus' {
  interface BusEvents {
    'trigger:removeFromEventButtonClick': [];
  }
}

export interface ComposerOptions extends Partial<PostFormOptions>, Omit<Mode, 'isLibrary' | 'isLive'> {
  /** The tile's bus, on which `createPost` must hear "trigger:createPost". */
  vent: Emitter;
  /** The post to show. It is untouched: `originalModel`, by default this one, takes the edits once they are saved. */
  model: Post;
  scopedProperties?: readonly Property[];
  /** The post goes to `residents`, not to properties. */
  targetResidents?: boolean;
  residents?: EntityList<'Corvanta.Student'>;
  /** All targets are ticked at the start. */
  isApplyAllTargets?: boolean;
  /** The event that the post is about. */
  event?: Event;
  /** The composer stands in a dialog, which has the buttons; all its targets are addressed. */
  directPost?: boolean;
  /** Called when the post has been saved. */
  onSubmit?(post: Post): void;
  onClose?(): void;
}

export type Outcome = 'saved' | 'published' | 'unpublished';
type Change = (post: Post) => Row;

/** Where staff write, preview, publish and copy a post. After a save it raises "post:update" on the tile's bus, with the post, what was done, and whether its person has left meanwhile. */
export class CorvantaMainPostsTilePostsSidePanelView extends View<ComposerOptions> {
  static override redrawOn = {};

  private readonly original = this.options.originalModel ?? this.model;
  private readonly isLibrary = isOn(this.model.get('is_library'));
  private readonly isEditable = mayChange(this.model);
  private readonly aim = aimOf(this.model, this.options);
  private readonly form = new PostForm(this.model, {
    readonly: !this.isEditable,
    aim: this.isLibrary || this.options.directPost ? undefined : this.aim,
    hasSchedule: !this.options.directPost,
  });
  /** The post with its residents, whom the lists do not fetch. Two messages may read alike, and one of them is to be taken back. */
  private readonly addressed = recordOf('Corvanta.Post', { id: this.model.id });
  private isPreview = !!this.options.isPreview;

  private readonly controls: { [Name in ControlName]: Omit<Action, 'label'> } = {
    Create: { icon: check, run: () => this.submit() },
    Edit: { icon: pencil, run: () => this.raise('click:published:edit:button', this.original) },
    Save: { icon: check, run: () => this.submit() },
    Delete: { icon: trash, run: () => this.onDeleteButtonClicked() },
    Preview: { icon: eye, run: () => this.showPreview() },
    Publish: { icon: plane, run: () => this.submit('published', publishedNow) },
    // Left on its schedule, the post would be published again.
    Unpublish: { icon: eyeOff, run: () => this.submit('unpublished', () => ({ is_published: 0, is_scheduled: 0 })) },
    Back: { icon: back, run: () => this.onModeSwitched(false) },
    Cancel: { icon: undo, run: () => giveUp(this.el, () => this.raise('post:update', this.original)), leaves: true },
    Library: { icon: books, run: () => this.onLibraryButtonClicked() },
    Apply: { icon: copy, run: () => this.onApplyButtonClicked() },
    Close: { icon: cross, run: () => this.close(), leaves: true },
  };

  override onShow() {
    const { directPost, isCreate, isPreviewOnly } = this.options;
    if (isCreate && isPreviewOnly) getLogger('VESKA.Corvanta').error('Cannot have both create and preview-only mode');
    if (directPost) this.listenTo(vent, 'trigger:removeFromEventButtonClick', () => busy(null, () => this.submit()));
    this.listenTo(this.form, 'trigger:formChange', this.redraw);
    this.listenTo(this.addressed, 'sync', this.redraw);
    const isMessage = !this.model.isNew() && !this.isLibrary && !this.model.get('propertys')?.length;
    if (isMessage) this.addressed.fetch({ expand: ['students'] }).catch(reportFailure);
  }

  override template() {
    const { isPublished, isPreviewOnly, directPost } = this.options;
    const { draft } = this.form;
    const residents = this.addressed.related('students')?.models.map(nameAndPlace).join('; ');
    const lastSeen = new Date(); // Residents keep an alert for 30 days longer.
    if (draft.isPublished && draft.get('type') === 'alert') lastSeen.setDate(lastSeen.getDate() - 30);
    const isOver = !this.isLibrary && draft.scheduleAt(lastSeen) === 'over'; // Written anew for the next time, it would reach nobody.
    const isPreviewing = this.isPreview || (!!isPublished && !!isPreviewOnly && !this.isLibrary);
    this.el.className = `post-composer veska-corvanta-post-posts-type-input-${draft.get('type')}`;
    return html`
      ${this.isEditable ? nothing : lockedNote(this.model)}
      ${isOver ? html`<p class="panel-note">Residents do not see this post: its schedule is over.</p>` : nothing}
      <div class="post-composer-page" ?hidden=${isPreviewing}>${this.place('form', () => this.form)}</div>
      ${
        isPreviewing
          ? html`
        <section class="post-composer-page post-preview" aria-label="Preview" tabindex="0">
          ${this.place('preview', () => new PostCard({ model: draft, event: this.options.event }))}
          ${residents ? html`<p class="quiet">To ${residents}</p>` : nothing}
        </section>`
          : nothing
      }
      ${directPost ? nothing : this.actions()}`;
  }

  /** Without one, no post can be sent. */
  get hasPicture() {
    return !featureImageProblem(this.form.draft.attributes);
  }

  get hasClose() {
    return this.controlNames().includes('Close');
  }

  /** Answers whether the post may be sent. If not, the form says why. */
  async isSound() {
    if (await this.form.isSound()) return true;
    if (!this.isPreview) return false;
    this.onModeSwitched(false);
    return this.form.isSound(); // Only a form that is in sight can lead to its errors.
  }

  /** Saves the post as it was last found sound. Answers whether it was saved. */
  send() {
    return this.finish(this.store());
  }

  private submit(done?: Outcome, change?: Change) {
    return this.finish(this.storeIfSound(change), done);
  }

  private async storeIfSound(change?: Change) {
    return (await this.isSound()) && this.store(change);
  }

  private async store(change: Change = () => ({})) {
    const { draft } = this.form;
    const post = draft.copy().set(change(draft), { isMeant: true });
    if (!(await this.createPost(post, this.aim, draft))) return false;
    this.original.take(post);
    settleWork(this.form.el);
    return post;
  }

  private async finish(saving: Promise<Post | false>, done: Outcome = 'saved') {
    const post = await whileSaving(this.el, saving);
    if (!post) return false;
    this.raise('post:update', post, done, this.isDestroyed);
    this.options.onSubmit?.(post);
    return true;
  }

  /** Answers whether the composer may go: nothing would be lost unasked. */
  mayLeave() {
    return mayLeave(this.el);
  }

  private controlNames() {
    const { isLibrary, isPreview, model } = this;
    return controlsFor({ ...this.options, isLibrary, isPreview, isLive: model.isPublished, isLocked: !this.isEditable });
  }

  private actions() {
    // An event's "Publish" keeps to its date. A post goes out at once, to every phone of a house that may be asleep.
    const isScheduled = this.form.draft.scheduleAt() === 'ahead';
    const labels: { [Name in ControlName]?: string } = { Library: 'Add to library', ...(isScheduled && { Publish: 'Publish now' }) };
    const names = this.controlNames();
    return actionBar(names.map(name => ({ label: labels[name] ?? name, isMain: name === mainOf(names), ...this.controls[name] })));
  }

  private raise(name: string, ...details: unknown[]) {
    this.options.vent.trigger(name, ...details);
  }

  private onModeSwitched(isPreview: boolean) {
    this.isPreview = isPreview;
    this.render();
    // The pressed control has gone with the other mode.
    if (isFocusLost()) this.focus();
  }

  focus() {
    this.el.querySelector<HTMLElement>(this.isPreview ? '.post-preview' : '.post-composer-page input')?.focus();
  }

  private async showPreview() {
    await this.form.settle();
    this.onModeSwitched(true);
  }

  /** What the server has against single fields is told to `edited`, whose form is on screen. */
  private createPost(post: Post, { selected, available }: Aim, edited: Post) {
    const isLibrary = post.get('is_library');
    let saving: Promise<boolean> | undefined;
    const options: PostFormOptions = { ...this.options, originalModel: post, follow: outcome => (saving = outcome) };
    const refuse = (_: unknown, errors: Errors) => {
      if (this.isPreview) this.onModeSwitched(false); // What is said against a field stands beside it.
      edited.refuse(errors);
    };
    post.on('invalid', refuse, this);
    this.raise(
      'trigger:createPost',
      options,
      isOn(isLibrary) ? listOf('Corvanta.Property') : selected,
      available,
      isLibrary,
      this.options.targetResidents,
    );
    if (!saving) throw new Error('Nobody saves this post. Let the tile do so: tile.on("trigger:createPost", createPost)');
    return saving.finally(() => post.off('invalid', undefined, this));
  }

  private async onDeleteButtonClicked() {
    const { scopedProperties = [] } = this.options;
    // Several properties often hold posts with the same title. Of one that many share, their number says enough.
    const places = sharedBy(this.original) ?? (scopedProperties.length > 1 && this.original.text('propertys'));
    const post = [`“${this.original.displayText}”`, places].filter(Boolean).join(', ');
    if (!(await confirm(`Do you want to delete the post ${post}?`, { warning: true }))) return;
    await whileSaving(this.el, this.original.destroy());
    showMessage('success', 'The post has been deleted.');
    settleWork(this.form.el);
    if (!this.isDestroyed) this.close();
  }

  private async onLibraryButtonClicked() {
    if (!(await confirm('Do you want to share this post to the public?'))) return;
    if (!(await this.form.isSound(libraryCopyOf))) return alert('Post details are invalid. Please make sure they are correct.');
    const template = await libraryCopyOf(this.form.draft).save({}, { expand: ['feature_image', ...creatorKeys] });
    enterInLists(template, this.options);
    showMessage('success', 'The post has been added to the library.');
  }

  private async onApplyButtonClicked() {
    if (!(await this.isSound())) return;
    const post = draftFrom(this.form.draft);
    const aim = aimOf(post, this.options);
    const asking = askToApply(post, aim, async edited => {
      const sent = edited.copy();
      const isSaved = await this.createPost(sent, aim, edited);
      // Whoever has cancelled meanwhile may be typing in the template.
      if (isSaved) this.raise('post:update', sent, 'saved' satisfies Outcome, this.isDestroyed || asking.isDestroyed);
      return isSaved;
    });
  }

  private close() {
    whenFree(this.el, () => {
      this.raise('click:post:sidepanel:close:button');
      this.options.onClose?.();
    });
  }
}

function aimOf(post: Post, { targetResidents, residents, scopedProperties, isApplyAllTargets, directPost }: ComposerOptions): Aim {
  const available = targetResidents
    ? listOf('Corvanta.Student', residents?.models)
    : listOf('Corvanta.Property', scopedProperties ?? shared.currentProperties.models);
  const selected = available.copy({ withRecords: false });
  if (!post.isNew() && !targetResidents) selected.reset(targetsOf(post));
  else if (!isApplyAllTargets && !directPost && available.length > 1) selected.reset();
  return { available, selected };
}
