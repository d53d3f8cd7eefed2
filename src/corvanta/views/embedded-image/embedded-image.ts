import { html, nothing } from 'lit-html';
import { heardRequiredMark, namesFor, picture, sourceOf, takePicked } from '../../../lib/controls';
import { recordOf, type AnyRecord, type RecordOf } from '../../../lib/data';
import { timestampOf, type Errors } from '../../../lib/entity';
import { FileRefused, readPicked } from '../../../lib/files';
import { session } from '../../../lib/session';
import { confirm, hideSpinner, icon, showSpinner, touch, View } from '../../../lib/views';
import { camera } from '../../../platform/camera';
import './embedded-image.css';
import { ProjectIcons } from '../icons';

type Image = RecordOf<'Core.Image'>;

export interface EmbeddedImageOptions {
  /** The owner. It is untouched until `saveLocalChange`. */
  model: AnyRecord;
  /** The owner's image field, fetched with its record: "feature_image". */
  attributeName: string;
  fieldId?: string;
  noTitle?: boolean;
  /** The title is marked. The rule itself is the owner's. */
  required?: boolean;
  readonly?: boolean;
  /** Shows nothing, and serves only `flashPreview`. */
  barebone?: boolean;
  tagName?: string;
  className?: string;
}

/**
 * The one picture of a record. Picks and removals act on a working copy, which is this view's `model`.
 * It raises "add:image" and "remove:image" with the working copy and the owner.
 */
export class EmbeddedImage extends View<EmbeddedImageOptions> {
  readonly owner: AnyRecord;
  /** Until the latest pick has been read. A save waits for that. */
  reading?: Promise<unknown>;
  /** The owner's picture on the server. */
  private stored: Image | null = null;
  private isPicked = false;
  private isDeleteRequested = false;
  private isCoverCleared = false;
  private picks = 0;
  private error?: string;

  constructor(options: EmbeddedImageOptions) {
    super({ ...options, model: options.model.copy() });
    this.owner = options.model;
    this.noteStored();
    this.el.classList.add('veska-control', 'veska-corvanta-embedded-image-wrapper');
    this.el.hidden = !!options.barebone;
    this.listenTo(this.owner, 'invalid', (_, errors: Errors) => this.showError(errors[options.attributeName]));
    this.listenTo(this.owner, 'sync', this.followOwner);
  }

  /** The working copy's. */
  get image() {
    return imageOf(this.model, this.options.attributeName);
  }

  /** For the owner's screen to await before it saves: the latest pick may still be being read. */
  async settle() {
    await this.reading;
    this.saveLocalChange();
  }

  /** The owner's next save then carries the picture, or the wish to be rid of it. */
  saveLocalChange() {
    const { attributeName: key } = this.options;
    // A removal that a refused save has left behind would take the new picture with it.
    if (this.isPicked) this.owner.set({ [key]: 0, [`_${key}`]: this.image, delete_image: undefined }, { silent: true });
    else if (this.isDeleteRequested) this.owner.set({ delete_image: 1 }, { silent: true });
    this.isPicked = this.isDeleteRequested = false;
  }

  removeFeatureImage() {
    this.hold(null);
    this.trigger('remove:image', this.model, this.owner);
  }

  /** Drops a pick, and shows the stored picture again. */
  removeAndRestoreFeatureImage() {
    const { attributeName: key } = this.options;
    // A refused save has left the pick with the owner: the next one would upload it.
    if (this.ownImage?.isNew()) this.owner.set({ [key]: this.stored?.id ?? 0, [`_${key}`]: this.stored }, { silent: true });
    // So would a removal that it has left behind take the stored picture away.
    if (this.owner.get('delete_image')) this.owner.set({ delete_image: undefined }, { silent: true });
    this.hold(this.stored);
  }

  /** Clears the cover until it is drawn again. The working copy keeps its picture. */
  resetFeatureImage() {
    this.isCoverCleared = true;
    this.render();
  }

  /** Draws the cover from the working copy. */
  displayButtonImage() {
    this.isCoverCleared = false;
    this.render();
  }

  flashPreview(preview: HTMLImageElement) {
    preview.src = this.address ?? '';
  }

  override template() {
    const { barebone, noTitle, readonly, required } = this.options;
    const { error } = this;
    const address = this.isCoverCleared ? undefined : this.address;
    if (barebone || (readonly && !address)) return nothing;
    this.el.classList.toggle('error', !!error);
    return html`
      ${noTitle ? nothing : html`<label class="veska-input-title" id="${this.inputId}-label" for=${this.inputId}>Feature Image${required && !readonly ? heardRequiredMark() : nothing}</label>`}
      <div class="embedded-image veska-corvanta-embedded-image ${address ? '' : 'empty'}" aria-busy=${!!this.reading}>
        ${address ? html`<div class="veska-corvanta-embedded-image-cover">${picture(address, this.image?.get('alt') ?? '')}</div>` : nothing}
        ${readonly ? nothing : this.changes(!!address)}
      </div>
      ${
        noTitle || readonly
          ? nothing
          : html`
        <small class="notes" id="${this.inputId}-notes">
          <span class="feature-image-reccomendation">The recommended image size is 300x300px</span><br>
          <span class="feature-image-description">Image must be no more than 100kb</span>
        </small>`
      }
      ${error ? html`<small class="error" id="${this.inputId}-error" role="alert">${error}</small>` : nothing}`;
  }

  private get ownImage() {
    return imageOf(this.owner, this.options.attributeName);
  }
  private get address() {
    return this.image ? sourceOf(this.image) : undefined;
  }
  private get inputId() {
    return this.options.fieldId ?? `EmbeddedImage-${this.model.cid}`;
  }

  /** The input stays the same element with and without a picture, so that it keeps the focus through a pick. */
  private changes(hasPicture: boolean) {
    const { iconEdit, iconPlusCircle, iconCloseCircleFull } = ProjectIcons;
    return html`
      <span class="changes veska-corvanta-profile-image-edit">
        <span class=${hasPicture ? 'round picks-file' : 'upload veska-corvanta-embedded-image-add'}>
          <input type="file" id=${this.inputId} name="feature-image" accept="image/*" title=""
            aria-label=${hasPicture ? 'Change image' : 'Add image'} aria-describedby="${this.inputId}-label ${this.inputId}-notes ${this.inputId}-error"
            .files=${namesFor(hasPicture ? this.image : null)} @click=${this.pickOnDevice} @change=${this.pickFile}>
          ${icon(hasPicture ? iconEdit : iconPlusCircle)}${hasPicture ? nothing : html`<span aria-hidden="true">Add image</span>`}
        </span>
        ${
          hasPicture
            ? html`
          <button type="button" class="round" aria-label="Remove image" @click=${this.askToRemove}>${icon(iconCloseCircleFull)}</button>`
            : nothing
        }
      </span>`;
  }

  private async pickFile(event: Event) {
    const [file] = takePicked(event, this.isCoverCleared ? null : this.image);
    if (file && (await this.take(file))) this.trigger('add:image', this.model, this.owner);
  }

  private async pickOnDevice(press: Event) {
    // What is chosen here before the last picture has been read would take its place, also in a gallery.
    if (this.reading) return press.preventDefault();
    if (!camera.isAvailable()) return;
    press.preventDefault();
    try {
      const photo = await camera.getPicture('library');
      const name = madeUpName();
      if (photo) await this.take(new File([photo], `${name}.${photo.type.split('/')[1]}`, { type: photo.type }), name);
    } catch (problem) {
      console.error(problem);
      this.showError('No picture could be chosen. Please check that this app may use your photos.');
    }
  }

  private take(file: File, name?: string) {
    const taking = this.read(file, name);
    const reading = Promise.allSettled([taking]).then(() => {
      if (this.reading === reading) this.reading = undefined;
      this.redraw();
    });
    this.reading = reading;
    this.redraw();
    return taking;
  }

  /** The picture that was there stays until the new one has been read. */
  private async read(file: File, name = file.name) {
    const turn = ++this.picks;
    showSpinner();
    try {
      const picked = await readPicked(file, { requireImage: true, asItIs: true });
      if (turn !== this.picks) return false;
      this.hold(recordOf('Core.Image', { ...picked, name, alt: name }));
      this.isPicked = true;
      this.isDeleteRequested = false;
      touch(this.el); // The device's own picker raises no event.
      return true;
    } catch (problem) {
      if (!(problem instanceof FileRefused)) throw problem;
      this.showError(problem.message);
      return false;
    } finally {
      hideSpinner();
    }
  }

  private async askToRemove() {
    if (!(await confirm(removalQuestion(this.owner), { warning: true }))) return;
    if (this.image?.isNew()) {
      this.removeAndRestoreFeatureImage();
    } else {
      this.hold(null);
      this.isDeleteRequested = true;
    }
    touch(this.el);
    this.el.querySelector('input')?.focus();
    this.trigger('remove:image', this.model, this.owner);
  }

  private followOwner() {
    this.noteStored();
    if (!this.isPicked && !this.isDeleteRequested) this.hold(this.ownImage);
  }

  private noteStored() {
    if (!this.ownImage?.isNew()) this.stored = this.ownImage;
  }

  private hold(image: Image | null) {
    const { attributeName: key } = this.options;
    this.picks++;
    this.isPicked = this.isCoverCleared = false;
    this.model.set({ [key]: image && (image.id ?? 0), [`_${key}`]: image });
    this.showError();
  }

  private showError(message?: string) {
    this.error = message;
    this.redraw();
  }
}

function removalQuestion({ entity: { entityName } }: AnyRecord) {
  if (entityName === 'Member') return 'Do you want to remove this profile photo?';
  return `Do you want to remove this feature image?\nThis will remove the image from your ${entityName === 'Event' ? 'event' : 'post'}.`;
}

function imageOf(record: AnyRecord, key: string) {
  const image = record.related(key) as Image | null; // The caller has named an image field.
  return image?.get('data') || image?.get('file') ? image : null;
}

/** A photo from the library comes without a name. */
const madeUpName = () => [session.member.get('firstname'), session.member.get('lastname'), timestampOf().replace(/\D/g, '')].join('');
