/*
 * Joins a Markdown editor, its toolbar, a preview and the hidden file inputs into one form field.
 * The editor is loaded on demand: the first drawing has neither tools nor preview, and `start`
 * redraws once `field.markdown` is set. Uploads take a round trip: a chosen file is announced to
 * the screen by a trigger, the field waits, and the screen's answer through `imageUploaded` or
 * `fileUploaded` inserts the address and ends the waiting. The mode and the running uploads are
 * kept on the field, while full screen is read from the page itself.
 */
import maximize from '@tabler/icons/outline/arrows-maximize.svg?raw';
import columns from '@tabler/icons/outline/columns.svg?raw';
import eye from '@tabler/icons/outline/eye.svg?raw';
import embed from '@tabler/icons/outline/file-import.svg?raw';
import paperclip from '@tabler/icons/outline/paperclip.svg?raw';
import photo from '@tabler/icons/outline/photo.svg?raw';
import { html, nothing } from 'lit-html';
import { richText, showMessage } from '../../views';
import type { ChoiceOptions } from '../choices/choices';
import { control, type ControlOf } from '../definition';
import type { Markdown } from './editors/markdown';
import { toolbar, type Tool } from './editors/tools';

export interface MarkdownAreaOptions {
  rows: number;
  canImageUpload: boolean;
  /** The older name of `canImageUpload`. */
  canUpload: boolean;
  canFileUpload: boolean;
  canFileEmbed: boolean;
  /** What can be embedded, each with `name` and `url`. */
  embeddedFileWhitelist: ChoiceOptions['options'];
  disableSideBySide: boolean;
  disableFullScreen: boolean;
}
type Upload = 'Image' | 'File';
interface Members {
  /** The screen's answer to "trigger:coreMarkdownAreaStartImageUpload": where the image is now, or null when that failed. */
  imageUploaded(url: string | null): void;
  /** The same for "trigger:coreMarkdownAreaStartFileUpload". A file that was dropped needs its `name` said. */
  fileUploaded(url: string | null, name?: string): void;
  /**
   * One running upload per kind, so an image and a file may be under way together. `end` settles
   * the promise the field waits for.
   */
  uploads: { [Kind in Upload]?: { name: string; end(): void } };
  /**
   * Undefined until the editor has loaded, so whoever uses it must allow for that.
   */
  markdown?: Markdown;
  mode: 'source' | 'preview' | 'both';
}
type Field = ControlOf<string, MarkdownAreaOptions, Members>;

/** Markdown with tools and a preview. It uploads nothing itself: it asks its screen to, and inserts the address it is told. */
export const MarkdownArea = control<string, MarkdownAreaOptions, Members>('MarkdownArea', {
  // Without a stored value the placeholder becomes the field's value, not just a hint. A stored
  // empty text stays empty.
  read: (stored, field) => String(stored ?? field.options.placeholder ?? ''),
  // Settles what is still waited for, since an answer may never come once the field is gone.
  stop: field => Object.values(field.uploads).forEach(upload => upload?.end()),

  members: field => ({
    mode: 'source',
    uploads: {},
    imageUploaded: url => endUpload(field, 'Image', url),
    fileUploaded: (url, name) => endUpload(field, 'File', url, name),
  }),

  draw(field) {
    const { rows = 8, canFileUpload } = field.options;
    const { mode, markdown } = field;
    const relay = (name: string) => (event: DragEvent) => relayDrag(field, name, event);
    // The editor made this textarea, not the template below, so its error state has to be set by
    // hand at each drawing.
    if (markdown) markdown.textarea.ariaInvalid = String(field.hasError);
    return html`
      <div class="veska-input editor ${field.isLocked ? 'locked' : ''}" style="--rows: ${Number(rows)}"
        @toggle=${(event: ToggleEvent) => followFullScreen(field, event)} @dragstart=${relay('DragStart')} @dragenter=${relay('DragEnter')}
        @dragover=${relay('DragOver')} @dragleave=${relay('DragLeave')} @drop=${relay('Drop')}>
        ${toolbar(toolsOf(field))}
        <div class="markdown-panes">
          <div class="markdown-source" ?hidden=${mode === 'preview'}>${field.widget((el, text, change) => start(field, el, text, change))}</div>
          ${markdown && mode !== 'source' ? html`<div class="markdown-preview">${richText(markdown.markupOf(field.value))}</div>` : nothing}
        </div>
      </div>
      ${uploadsImages(field) ? fileInput(field, 'Image') : nothing}
      ${canFileUpload ? fileInput(field, 'File') : nothing}`;
  },
});

async function start(field: Field, el: HTMLElement, text: string, change: (text: string) => void) {
  const { startMarkdown } = await import('./editors/markdown');
  const { fieldClass, cferror } = field.options;
  // Must be set before the redraw below, which takes the tools and the preview from it.
  const { textarea } = (field.markdown = startMarkdown(el, text, change));
  Object.assign(textarea, { id: field.id, name: field.name, placeholder: field.options.placeholder ?? '' });
  textarea.setAttribute('aria-describedby', `${field.id}-notes ${field.id}-error`);
  if (fieldClass) textarea.className += ` ${fieldClass}`;
  if (cferror) textarea.setAttribute('cf-error', cferror);
  field.redraw();
  return field.markdown;
}

function toolsOf(field: Field): Tool[] {
  const { canFileUpload, canFileEmbed, disableSideBySide, disableFullScreen } = field.options;
  if (!field.markdown) return [];
  // Without uploads the tool writes an empty image whose address the user fills in.
  const addImage = () => (uploadsImages(field) ? chooseFile(field, 'Image') : field.markdown!.insert('![](https://)'));
  const writing = [
    ...field.markdown.tools,
    { title: 'Image', icon: photo, run: addImage },
    ...(canFileUpload ? [{ title: 'Upload file', icon: paperclip, run: () => chooseFile(field, 'File') }] : []),
    ...(canFileEmbed ? [{ title: 'Embed file', icon: embed, run: () => embedFile(field) }] : []),
  ];
  // The frame exists by now: `field.markdown` is set after an awaited import, when the first
  // drawing is already in place.
  const frame = field.el.querySelector<HTMLElement>('.editor')!;
  // The writing tools are locked in preview, where the source they work on is hidden. The tools
  // for viewing stay usable even when the field is locked.
  return [
    ...writing.map(tool => ({ ...tool, isLocked: field.isLocked || field.mode === 'preview' })),
    modeTool(field, 'Preview', eye, 'preview'),
    ...(disableSideBySide ? [] : [modeTool(field, 'Side by side', columns, 'both')]),
    ...(disableFullScreen
      ? []
      : [{ title: 'Full screen', icon: maximize, isActive: fillsScreen(frame), run: () => turnFullScreen(frame) }]),
  ];
}

function modeTool(field: Field, title: string, icon: string, mode: Members['mode']): Tool {
  const run = () => {
    // Pressing the active mode leads back to the source; pressing the other one switches straight
    // to it.
    field.mode = field.mode === mode ? 'source' : mode;
    field.render();
  };
  return { title, icon, run, isActive: field.mode === mode };
}

const fillsScreen = (frame: HTMLElement) => frame.matches(':popover-open');

/** Turns full screen on or off. In the top layer no dialog or scrolling panel cuts the editor off, and Escape leads back. */
function turnFullScreen(frame: HTMLElement) {
  // The attribute has to come first, because `togglePopover` throws on an element that is no
  // popover.
  frame.popover = 'auto';
  frame.togglePopover();
}

function followFullScreen(field: Field, { target, newState }: ToggleEvent) {
  // A closed popover is not displayed, so the editor would vanish if it kept the attribute. This
  // also covers closing by Escape, which does not pass through the tool.
  if (newState === 'closed') (target as HTMLElement).popover = null;
  field.redraw();
}

const uploadsImages = ({ options }: Field) => options.canUpload || options.canImageUpload;
const inputIdOf = (field: Field, kind: Upload) => `${field.id}-${kind.toLowerCase()}-upload`;
/**
 * The id is escaped because a character such as a dot would otherwise be read as part of the
 * selector.
 */
const chooseFile = (field: Field, kind: Upload) => field.el.querySelector<HTMLElement>(`#${CSS.escape(inputIdOf(field, kind))}`)?.click();

function fileInput(field: Field, kind: Upload) {
  const take = ({ target }: Event) => {
    const input = target as HTMLInputElement;
    const [file] = input.files ?? [];
    input.value = ''; // Or the same file could not be chosen again after a failure.
    if (file) startUpload(field, kind, file);
  };
  return html`<input type="file" hidden id=${inputIdOf(field, kind)} accept=${kind === 'Image' ? '.jpg,.png' : nothing} @change=${take}>`;
}

function startUpload(field: Field, kind: Upload, file: File) {
  if (field.uploads[kind]) return showMessage('message', 'Please wait until the last upload has finished.');
  // `accept` is merely a hint to the file dialog, so the type is checked here. Both refusals come
  // before the promise is made, or the field would wait for an upload that never began.
  if (kind === 'Image' && !['image/png', 'image/jpeg'].includes(file.type))
    return showMessage('alert', 'Please choose a PNG or JPEG image.');
  void field.waitFor(
    new Promise<void>(end => {
      // A promise runs this function at once, so the entry is in place before the trigger below,
      // even if the screen answers immediately.
      field.uploads[kind] = { name: file.name, end };
    }),
  );
  field.trigger(`trigger:coreMarkdownAreaStart${kind}Upload`, file);
}

/**
 * The default name is read before the entry is cleared. A dropped file has no entry, so without a
 * `name` it is called "File".
 */
function endUpload(field: Field, kind: Upload, url: string | null, name = field.uploads[kind]?.name ?? 'File') {
  const end = field.uploads[kind]?.end;
  field.uploads[kind] = undefined;
  // A blank or a bracket would end the address early.
  const address = url?.replace(/[ ()]/g, character => `%${character.charCodeAt(0).toString(16)}`);
  // A file "a [1].pdf" at "/f/a (1).pdf" becomes "[a 1.pdf](/f/a%20%281%29.pdf)".
  const caption = kind === 'Image' ? '![]' : `[${name.replace(/[[\]]/g, '')}]`;
  // A null or empty address inserts nothing, but the upload still ends. `end` comes last, so
  // whoever waited finds the address already in the text.
  if (address && !field.isDestroyed) field.markdown?.insert(`${caption}(${address})`);
  end?.();
}

async function embedFile(field: Field) {
  const cursor = field.markdown!.textarea.selectionEnd; // The dialog takes it along with the focus.
  const { ask } = await import('./editors/ask');
  const options = field.options.embeddedFileWhitelist ?? [];
  const url = await ask({
    title: 'Select a file to embed: ',
    field: { control: 'ComboBox', label: 'File', options, valueField: 'url', optionField: 'name', empty: 'Select a file to embed' },
    saveLabel: 'Embed',
  });
  // Undefined means the dialog was left without an answer. The text goes to the remembered cursor.
  if (url !== undefined) field.markdown?.insert(`<embedFile>${url}</embedFile>`, cursor);
}

function relayDrag(field: Field, name: string, event: DragEvent) {
  // The browser would leave the page for a dropped file.
  if (name === 'Drop' || name === 'DragOver') event.preventDefault();
  // Keeps the drop from handlers further out on the page.
  if (name === 'Drop') event.stopPropagation();
  // A locked field still holds the browser back, but the screen hears nothing of the drag.
  if (!field.isLocked) field.trigger(`trigger:coreMarkdownArea${name}`, event);
}
