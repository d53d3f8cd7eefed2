import add from '@tabler/icons/outline/circle-plus.svg?raw';
import remove from '@tabler/icons/outline/circle-x.svg?raw';
import pencil from '@tabler/icons/outline/pencil.svg?raw';
import { html, nothing } from 'lit-html';
import type { AnyRecord } from '../../data';
import { icon } from '../../views';
import { control } from '../definition';
import { fileInput, uploadBar, type FileInputOptions } from './file-input';
import { oneFile, type OneFile, type OneFileMembers } from './one-file';
import { fileRow, isPicture, opening, picture, sourceOf } from './preview';
import { storedSearch, type SearchOptions } from './stored-search';

export interface ImageSingleFieldOptions extends FileInputOptions, SearchOptions {
  showPreview: boolean;
  /** The address of what is shown while there is no image. */
  defaultImage: string | false;
  uploadlabel: string;
  hideUpload: boolean;
  hideDelete: boolean;
  hidePreviewLabel: boolean;
  /** No upload, no removal and no caption. */
  showImageOnly: boolean;
  noLink: boolean;
}
type Field = OneFile<ImageSingleFieldOptions>;

const invitation = 'Upload an image';

/** One image of a record: picked, photographed or found among the stored ones. It goes to the server with the record. */
export const ImageSingleField = control<AnyRecord | null, ImageSingleFieldOptions, OneFileMembers>('ImageSingleField', {
  ...oneFile('Core.Image', { requireImage: true }),
  event: 'trigger:updatePreviewUpload',
  // For a picture that is picked or removed. One that is found among the stored ones brings no new preview.
  details: image => !image?.id && (image ? [image] : []),

  draw(field) {
    const { showPreview = true, selectField = true, hideUpload, showImageOnly, uploadlabel = invitation } = field.options;
    const input =
      hideUpload || showImageOnly
        ? undefined
        : fileInput(field, { take: ([file]) => field.pick(file!), holds: field.value, accept: 'image/*' });
    return html`
      ${showPreview ? frame(field, input) : input && uploadBar(input, uploadlabel, !!field.reading)}
      ${selectField && !field.isLocked ? storedSearch(field, 'Core.Image') : nothing}`;
  },
});

/** The input stays the same element with and without an image, so that it keeps the focus through a pick. */
function frame(field: Field, input: unknown) {
  const { hideDelete, showImageOnly, uploadlabel = invitation } = field.options;
  const shown = preview(field);
  if (!shown && !input) return nothing;
  const mayRemove = field.value && !hideDelete && !showImageOnly && !field.isLocked;
  return html`
    <div class="embedded-image ${shown ? '' : 'empty'}" aria-busy=${!!field.reading}>
      ${shown}
      <span class="changes">
        ${
          input && !(shown && field.isLocked)
            ? html`
          <span class=${shown ? 'round picks-file' : 'upload'} title=${shown ? 'Change' : 'Add'}>
            ${input}${icon(shown ? pencil : add)}${!shown && uploadlabel ? html`<span>${uploadlabel}</span>` : nothing}
          </span>`
            : nothing
        }
        ${
          mayRemove
            ? html`
          <button type="button" class="round" aria-label="Remove" title="Remove" @click=${field.remove}>${icon(remove)}</button>`
            : nothing
        }
      </span>
    </div>`;
}

function preview({ value: image, title, options: { defaultImage, noLink, hidePreviewLabel, showImageOnly } }: Field) {
  const hasCaption = typeof title === 'string' && !hidePreviewLabel && !showImageOnly;
  const caption = hasCaption ? `${title} Preview` : String(image?.get('alt') ?? '');
  if (!image) return defaultImage ? picture(defaultImage, caption) : undefined;
  if (!isPicture(image)) return fileRow(image);
  const shown = picture(sourceOf(image), caption);
  return noLink || image.isNew() || image.get('url') ? shown : opening(image, shown);
}
