import upload from '@tabler/icons/outline/upload.svg?raw';
import { html, nothing } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { camera } from '../../../platform/camera';
import type { AnyRecord } from '../../data';
import type { FileTypes } from '../../files';
import { icon, showMessage } from '../../views';
import type { Attributes } from '../attributes';
import type { Control } from '../control';
import type { Content } from '../label';
import { fileName } from './preview';

/** What every field that takes files can be told. */
export interface FileInputOptions {
  /** Unless given, the site's accepted file types; for an image field, any image. */
  acceptedTypes: FileTypes;
  /** The phone lets the person crop a photo before it is taken over. */
  allowNativeManipulation: boolean;
}

interface Input {
  take(files: Blob[]): void;
  /** The files that the field has. */
  holds?: Held;
  /** On a phone a tap leads to the camera and the photo library, unless this is false. */
  usesCamera?: boolean;
  multiple?: boolean;
  accept?: string;
  attributes?: Attributes;
}
type Field = Pick<Control, 'attributes' | 'isLocked'> & { options: Partial<FileInputOptions> };

/** Lies unseen over its parent, which so takes presses, keys and dropped files as the browser's own input does. */
export function fileInput(field: Field, { take, holds, usesCamera = true, multiple, accept, attributes }: Input) {
  const { acceptedTypes, allowNativeManipulation } = field.options;

  function pick(event: Event) {
    const files = takePicked(event, holds);
    if (files.length) take(files);
  }

  async function photograph(event: Event) {
    if (!usesCamera || !camera.isAvailable()) return;
    event.preventDefault();
    const picture = await pictureFromDevice(allowNativeManipulation);
    if (picture) take([picture]);
  }

  const offered = acceptedTypes
    ? Object.keys(acceptedTypes)
        .map(extension => `.${extension}`)
        .join()
    : accept;
  return html`<input type="file" ${field.attributes(attributes)} title="" accept=${offered ?? nothing} ?multiple=${multiple}
    .files=${namesFor(holds)} ?disabled=${field.isLocked} @change=${pick} @click=${photograph}>`;
}

type Held = AnyRecord | readonly AnyRecord[] | null;

/**
 * Lets an input name what its field has. Left alone it says "No file chosen" beside the file that was just picked.
 * Only when that changes: a drawing between a pick and its "change" event would take the picked file away.
 */
export const namesFor = (holds: Held = null) => guard([holds ?? []].flat().map(fileName), () => namesOf(holds));

/** Takes what was picked out of an input, which names again what its field has. Or choosing the same file again would be no change. */
export function takePicked({ target }: Event, holds?: Held) {
  const input = target as HTMLInputElement;
  const files = [...(input.files ?? [])];
  input.files = namesOf(holds);
  return files;
}

function namesOf(holds: Held = null) {
  const named = new DataTransfer();
  for (const file of [holds ?? []].flat()) named.items.add(new File([], fileName(file)));
  return named.files;
}

/** The dashed bar that files are picked in and dropped on. */
export const uploadBar = (input: unknown, text: Content, isBusy = false) =>
  html`<span class="upload" aria-busy=${isBusy}>${input}${icon(upload)}<span>${text}</span></span>`;

async function pictureFromDevice(allowEditing?: boolean) {
  try {
    const source = await camera.chooseSource();
    return source && (await camera.getPicture(source, { allowEditing }));
  } catch (problem) {
    console.error(problem);
    showMessage('alert', 'No picture could be taken. Please check that this app may use the camera and your photos.');
  }
}
