import code from '@tabler/icons/outline/code.svg?raw';
import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { session } from '../../session';
import { control, type ControlOf } from '../definition';
import type { RichText, RichTextTool } from './editors/rich-text';
import { toolbar, type Tool } from './editors/tools';
import { commitTyping, dropTyping, noteTyping, shownText, tooLong, type Typing } from './typing';

export interface TextAreaOptions {
  rows: number;
  maxlength: number;
  /** The text is markup, edited as it will look; with all tools, or with those named. */
  wysiwyg: boolean | { buttons?: readonly RichTextTool[] };
  /** The text becomes a part of a page, as markup. */
  isMarkup: boolean;
}
interface Members extends Typing {
  richText?: { el: HTMLElement; editor: RichText };
  showsSource?: boolean;
}
type Field = ControlOf<string, TextAreaOptions, Members>;

export const TextArea = control<string, TextAreaOptions, Members>('TextArea', {
  read: stored => (stored && typeof stored === 'object' ? JSON.stringify(stored, null, 2) : String(stored ?? '')),
  write: (text, { name, options }) => ({ [name]: options.isMarkup ? contained(text) : text }),
  follow: dropTyping,

  commit(field) {
    commitTyping(field);
    field.richText?.editor.commit();
  },

  draw(field) {
    const { wysiwyg, rows } = field.options;
    const height = rows ? `--rows: ${Number(rows)}` : nothing;
    if (!wysiwyg) return html`<span class="veska-input" style=${height}>${plainArea(field)}</span>`;
    const text = field.widget((el, markup, change) => start(field, el, markup, change));
    text.hidden = !!field.showsSource;
    describe(field);
    return html`<div class="veska-input editor ${field.isLocked ? 'locked' : ''}" style=${height}>
      ${toolbar(toolsOf(field))}${text}${field.showsSource ? plainArea(field) : nothing}
    </div>`;
  },
});

/**
 * Markup with a tag too few or too many would take in the rest of its page, or end it. It is written as the page's editor
 * shows it: by itself, with every tag closed.
 */
function contained(markup: string) {
  const template = document.createElement('template');
  const read = (text: string) => Object.assign(template, { innerHTML: text }).innerHTML;
  const inPage = (part: string) => `<main><section><div><div>${part}</div>.</div></section></main>`;
  const closed = read(markup);
  return read(inPage(markup)) === inPage(closed) ? markup : closed;
}

function plainArea(field: Field) {
  const { rows, placeholder, wysiwyg } = field.options;
  const given = field.attributes({
    rows,
    placeholder,
    ...(wysiwyg && { id: `${field.id}Source`, 'aria-label': 'HTML source' }),
  });
  return html`<textarea ${given} .value=${live(shownText(field))} ?disabled=${field.isLocked}
    @input=${(event: Event) => noteTyping(field, event)} @change=${() => commitTyping(field)} @keyup=${showWhole}></textarea>`;
}

/** Tab only brings the line of the cursor into sight, and that may lie under the form's buttons. */
function showWhole({ key, currentTarget }: KeyboardEvent) {
  if (key === 'Tab') (currentTarget as HTMLElement).scrollIntoView({ block: 'nearest' });
}

async function start(field: Field, el: HTMLElement, markup: string, change: (markup: string) => void) {
  const { startRichText } = await import('./editors/rich-text');
  const take = (entered: string) => {
    change(entered);
    // The editor marks the ends of formatted text with characters that nobody sees.
    field.showError(tooLong(el.textContent.replaceAll('\u200b', ''), field.options.maxlength));
  };
  const editor = await startRichText(el, markup, { change: take, move: () => field.redraw() });
  el.className = `editor-text prose ${field.options.fieldClass ?? ''}`;
  field.richText = { el, editor };
  field.redraw();
  return editor;
}

function describe(field: Field) {
  const { el } = field.richText ?? {};
  if (!el) return;
  const {
    id,
    hasError,
    isLocked,
    options: { placeholder = null },
  } = field;
  Object.assign(el, {
    id,
    role: 'textbox',
    ariaMultiLine: 'true',
    ariaInvalid: hasError,
    ariaReadOnly: isLocked,
    ariaPlaceholder: placeholder,
  });
  el.setAttribute('aria-labelledby', `${id}-label`);
  el.setAttribute('aria-describedby', `${id}-notes ${id}-error`);
  el.classList.toggle('empty', !field.value);
}

function toolsOf(field: Field): Tool[] {
  const { wysiwyg } = field.options;
  const formats = field.richText?.editor.tools(typeof wysiwyg === 'object' ? wysiwyg.buttons : undefined) ?? [];
  const turnSource = () => {
    commitTyping(field);
    field.showsSource = !field.showsSource;
    field.render();
  };
  const source = { title: 'HTML source', icon: code, isActive: !!field.showsSource, run: turnSource };
  const isSuperUser = session.user.attributes.isGod;
  return [...formats.map(tool => ({ ...tool, isLocked: field.isLocked || field.showsSource })), ...(isSuperUser ? [source] : [])];
}
