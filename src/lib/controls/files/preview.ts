/*
 * Turns a file record into what a person sees: an icon, a picture, a row, or something to click.
 * Two things decide: whether the file counts as a picture, and where its content lies, which may
 * be its own data, a url or the address of the stored file. A new record has no stored address, so
 * a picture is then opened from its content, in the device's viewer or a dialog.
 */
import sound from '@tabler/icons/outline/file-music.svg?raw';
import csv from '@tabler/icons/outline/file-type-csv.svg?raw';
import doc from '@tabler/icons/outline/file-type-doc.svg?raw';
import pdf from '@tabler/icons/outline/file-type-pdf.svg?raw';
import ppt from '@tabler/icons/outline/file-type-ppt.svg?raw';
import txt from '@tabler/icons/outline/file-type-txt.svg?raw';
import xls from '@tabler/icons/outline/file-type-xls.svg?raw';
import archive from '@tabler/icons/outline/file-zip.svg?raw';
import anyFile from '@tabler/icons/outline/file.svg?raw';
import movie from '@tabler/icons/outline/movie.svg?raw';
import unavailable from '@tabler/icons/outline/photo-off.svg?raw';
import photo from '@tabler/icons/outline/photo.svg?raw';
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import { keyed } from 'lit-html/directives/keyed.js';
import { device } from '../../../platform/device';
import { config } from '../../config';
import type { AnyRecord } from '../../data';
import { decoded, defaultImageTypes, extensionOf, fileAddress, imageAddress, thumbnailAddress } from '../../files';
import { getLogger } from '../../log';
import { dialog, icon } from '../../views';

const icons: [drawing: string, extensions: string][] = [
  [pdf, 'pdf'],
  [doc, 'doc docx rtf'],
  [xls, 'xls xlsx'],
  [ppt, 'ppt pptx'],
  [csv, 'csv'],
  [txt, 'txt'],
  [archive, 'rar zip'],
  [sound, 'mp3 wav'],
  [movie, '3gp avi flv mov mp4 swf'],
  [photo, 'ai bmp eps gif ico jpeg jpg png psd svg tif tiff webp'],
];

/**
 * Null and undefined become an empty string, so that the || chains below go on to their next
 * choice.
 */
const textOf = (file: AnyRecord, key: string) => String(file.get(key) ?? '');

export const hasFile = (file?: AnyRecord | null): file is AnyRecord => !!file?.get('file');
export const fileName = (file: AnyRecord) => textOf(file, 'name') || textOf(file, 'file');

export function fileIcon(file: AnyRecord) {
  const extension = extensionOf(textOf(file, 'file'));
  // Split into whole words, since a plain text search would find "doc" inside "docx". An extension
  // in no row gets the general icon.
  return icon(icons.find(([, extensions]) => extensions.split(' ').includes(extension))?.[0] ?? anyFile);
}

/**
 * The type is asked first; without an image type the extension decides. Only own keys count, so a
 * name inherited from Object.prototype is no match.
 */
export const isPicture = (file: AnyRecord) =>
  textOf(file, 'type').startsWith('image/') ||
  Object.hasOwn(config.acceptedImageTypes ?? defaultImageTypes, extensionOf(textOf(file, 'file')));

/** Where the stored file is served; nothing for one that was only picked. */
function storedAddress(file: AnyRecord) {
  if (file.isNew()) return undefined;
  return file.entity.name === 'Core.Image' ? imageAddress(file) : fileAddress(file);
}

/**
 * Content held in the record comes first, so a picked picture shows without any address.
 */
export const sourceOf = (file: AnyRecord) => decoded(textOf(file, 'data')) || textOf(file, 'url') || storedAddress(file);

/** A picture that says so when it cannot be loaded. */
export function picture(source: string | undefined, alt = '') {
  // A later load takes the class away again, so a picture that failed once can recover.
  const mark = ({ target, type }: Event) => (target as Element).parentElement!.classList.toggle('missing', type === 'error');
  // A new source builds new elements. The class is set by hand, outside the template, and would
  // otherwise stay on from the last picture.
  return keyed(
    source,
    html`
    <i class="picture">
      <img src=${source ?? nothing} alt=${alt} loading="lazy" draggable="false" @error=${mark} @load=${mark}>
      <small>${icon(unavailable)}<span>${device.isOnline() ? 'File unavailable' : 'File unavailable offline'}</span></small>
    </i>`,
  );
}

/**
 * Unlike sourceOf, this takes the data undecoded and ends with the thumbnail address, even for a
 * new record.
 */
export const thumbnail = (image: AnyRecord) => picture(textOf(image, 'data') || textOf(image, 'url') || thumbnailAddress(image));

/** A stored file opens from its address. A picked picture has none, and is shown from its content. */
export function opening(file: AnyRecord, content: unknown) {
  const address = storedAddress(file);
  const name = fileName(file);
  if (address) return html`<a class="opens" href=${address} target="_blank" rel="noopener" title=${name}>${content}</a>`;
  // Without an address, only a picture can be shown from its content; another file, such as a
  // picked PDF, stays plain text that opens nothing.
  if (!isPicture(file)) return html`<span class="opens">${content}</span>`;
  return html`<button type="button" class="opens" title=${name} @click=${() => showPicked(name, sourceOf(file))}>${content}</button>`;
}

/** In the phone's own viewer, or else in a dialog: in an image element no drawing runs a script. */
async function showPicked(name: string, source = '') {
  try {
    // The await matters: without it a rejected call would pass by the catch, and the dialog below
    // would not step in. Sources other than image data go straight to the dialog.
    if (device.openFile && source.startsWith('data:image/')) return await device.openFile(name, source);
  } catch (problem) {
    getLogger('VESKA').warn(`Downloading file (${name}) has failed.`, problem);
  }
  // With an empty source the src attribute is left out altogether.
  dialog({ title: name, message: html`<img class="picked-picture" src=${source || nothing} alt="">`, buttons: false, showClose: true });
}

/** The picture itself where the file is one, else the icon of its kind. */
export const fileSign = (file: AnyRecord) => (isPicture(file) ? picture(sourceOf(file)) : fileIcon(file));

export const fileRow = (file: AnyRecord, end: unknown = nothing) =>
  html`<div class="veska-file">${opening(file, html`${fileSign(file)}<span>${fileName(file)}</span>`)}${end}</div>`;

export const removeButton = (file: AnyRecord, remove: () => void) => html`
  <button type="button" class="round" aria-label="Remove ${fileName(file)}" @click=${remove}>${icon(cross)}</button>`;
