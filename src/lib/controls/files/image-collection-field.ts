/*
 * Shows a record's images as a list that can be sorted and added to, and sends picked files to the
 * server at once, without waiting for the record to be saved. Once the field is shown, it loads
 * the record's list and keeps it in `images`; until then it draws nothing. Each picked file is
 * checked, uploaded and added to that list as the server's answer describes it, and the list's
 * "update" event then settles which image is the default. `uploads` is shared by overlapping picks
 * and feeds a single progress bar.
 */
import { html, nothing } from 'lit-html';
import { send, type AnyList, type AnyRecord } from '../../data';
import { isOn, type Row } from '../../entity';
import { refusalOf, withoutNotes } from '../../files';
import { CollectionView, failureText, showMessage, SortableCompositeView, type AnyView } from '../../views';
import { control, type ControlOf } from '../definition';
import { fileInput, uploadBar, type FileInputOptions } from './file-input';
import { heldList, loadHeld } from './held';
import { AvailableImage, CurrentImage, DropHere } from './image-rows';

export interface ImageCollectionFieldOptions extends FileInputOptions {
  /** Takes one file a request as "files[]", and answers the stored image. */
  uploadUrl: string;
  /** What can be dragged into the record's images. */
  availableImages: AnyList;
  /**
   * Counts as true when left out. The table also needs `availableImages` and an unlocked field.
   */
  displayAvailableImages: boolean;
}
/**
 * One file on its way: `size` in bytes, `share` from 0 to 1 for the part sent. `hasEnded` is set
 * after a failure too.
 */
interface Upload {
  size: number;
  share: number;
  hasEnded?: boolean;
}
interface Members {
  /** The record's images, once they are known. */
  images?: AnyList;
  /** The files of the present run, until the last of them has ended. */
  uploads: Upload[];
  pick(files: readonly Blob[]): Promise<unknown>;
}
type Field = ControlOf<unknown, ImageCollectionFieldOptions, Members>;

/** The images of a record, in their order and with one as the default. New ones are uploaded at once. */
export const ImageCollectionField = control<unknown, ImageCollectionFieldOptions, Members>('ImageCollectionField', {
  className: 'veska-image-collection-field',
  label: 'group',

  members: field => ({ uploads: [], pick: files => field.waitFor(uploadAll(field, files)) }),

  // If loading fails, `images` stays unset and nothing is drawn, so no image can be added to an
  // incomplete list. `before` remembers the models of the last update for comparison, which needs
  // `models` to be a new array after a change.
  async shown(field) {
    if (!(await loadHeld(field))) return;
    const images = (field.images = heldList(field, 'Core.Image'));
    let before = images.models;
    field.listenTo(images, 'update', () => {
      settleDefault(before, images.models);
      before = images.models;
    });
    field.render();
  },

  draw(field) {
    const {
      images,
      isLocked,
      options: { availableImages, displayAvailableImages = true },
    } = field;
    if (!images) return nothing;
    const attributes = { name: 'files[]', 'aria-label': 'Upload Images...' };
    // No `holds` is passed, so the input is emptied after each pick: uploaded images appear as
    // rows instead.
    const input = fileInput(field, { take: field.pick, multiple: true, usesCamera: false, accept: 'image/*', attributes });
    const available = (model: AnyRecord) => new AvailableImage({ model });
    const current = (model: AnyRecord) => new CurrentImage({ model, images, isLocked });
    return html`
      ${isLocked ? nothing : uploadBar(input, 'Upload Images...')}
      ${field.uploads.length ? html`<progress aria-label="Upload" max="100" value=${percentOf(field.uploads)}></progress>` : nothing}
      <div class="veska-image-collection">
        ${
          availableImages && displayAvailableImages && !isLocked
            ? table(
                'Available Images',
                field.place('available', () => rows(field, availableImages, available)),
              )
            : nothing
        }
        ${table(
          'Current Images',
          field.place(`current ${isLocked}`, () => rows(field, images, current)),
        )}
      </div>`;
  },
});

const table = (heading: string, rows: HTMLElement) => html`<section aria-label=${heading}><h4>${heading}</h4>${rows}</section>`;

/**
 * A locked field gets a plain list. Otherwise both tables connect under the field's id, so that
 * images can be dragged from one to the other, and an empty table still offers a place to drop on.
 */
function rows(field: Field, collection: AnyList, childView: (image: AnyRecord) => AnyView) {
  if (field.isLocked) return new CollectionView({ collection, childView });
  return new SortableCompositeView({ collection, childView, emptyView: () => new DropHere({}), connectWith: field.id });
}

/** The only image is the default, one that joins others is not, and when the default leaves the first takes its place. */
function settleDefault(before: readonly AnyRecord[], now: readonly AnyRecord[]) {
  // For example, A joins an empty list and gets 1, then B joins and gets 0. If A leaves, it is set
  // to 0 and B to 1. Sorting alone changes nothing, as the same records are in both arrays.
  for (const image of now) if (!before.includes(image)) image.set({ _default: Number(now.length === 1) });
  const gone = before.find(image => !now.includes(image) && isOn(image.get('_default')));
  gone?.set({ _default: 0 });
  if (gone) now[0]?.set({ _default: 1 });
}

/**
 * Uploads the files side by side. Each gives a list of no or one message, so that all failures are
 * shown together in one alert after the last file has ended.
 */
async function uploadAll(field: Field, files: readonly Blob[]) {
  const failures = await Promise.all(
    files.map(async file => {
      // A refused file is never sent: `upload` runs only when there is no refusal.
      const failure = refusalOf(file, { requireImage: true, acceptedTypes: field.options.acceptedTypes }) ?? (await upload(field, file));
      return failure ? [`${file instanceof File ? file.name : 'Image'}: ${failure}`] : [];
    }),
  );
  // Another pick may still be uploading. Its entries and the ended ones then stay, so that the bar
  // keeps counting over the same total.
  if (field.uploads.every(({ hasEnded }) => hasEnded)) field.uploads = [];
  field.redraw();
  if (failures.flat().length) showMessage('alert', failures.flat().join('\n'));
}

/** Answers what went wrong, if anything did. */
async function upload(field: Field, file: Blob) {
  const state: Upload = { size: file.size, share: 0 };
  field.uploads.push(state);
  field.redraw();
  const body = new FormData();
  try {
    // The name is passed separately, because `FormData` would call a plain blob "blob".
    body.append('files[]', await withoutNotes(file), file instanceof File ? file.name : undefined);
    const stored = await send<Row>('POST', field.options.uploadUrl!, body, {
      suppressSpinner: true,
      onProgress({ direction, loaded, total }) {
        // The answer coming back reports progress too, which must not overwrite the part sent.
        if (direction === 'upload') state.share = loaded / total;
        field.redraw();
      },
    });
    if (!stored?.id) return 'The server has not stored it.';
    // Triggers the list's "update", through which the new image gets its default flag.
    field.images!.add(stored, { fromServer: true });
  } catch (problem) {
    return failureText(problem);
  } finally {
    // Runs after a failure as well, so that a failed file counts as done and cannot keep the bar
    // from going away.
    Object.assign(state, { share: 1, hasEnded: true });
  }
}

/**
 * Weighs each file by its size: 300 bytes sent in full and 100 bytes half sent give 350 of 400, so
 * 87 after rounding down. With no bytes at all the divisor is 1 and the result 0.
 */
function percentOf(uploads: readonly Upload[]) {
  const bytes = uploads.reduce((sum, { size }) => sum + size, 0);
  return Math.floor((uploads.reduce((sum, { size, share }) => sum + size * share, 0) * 100) / (bytes || 1));
}
