import quote from '@tabler/icons/outline/blockquote.svg?raw';
import bold from '@tabler/icons/outline/bold.svg?raw';
import clear from '@tabler/icons/outline/clear-formatting.svg?raw';
import heading from '@tabler/icons/outline/heading.svg?raw';
import italic from '@tabler/icons/outline/italic.svg?raw';
import link from '@tabler/icons/outline/link.svg?raw';
import numbers from '@tabler/icons/outline/list-numbers.svg?raw';
import list from '@tabler/icons/outline/list.svg?raw';
import underline from '@tabler/icons/outline/underline.svg?raw';
import Squire from 'squire-rte';
import { addressToOpen, completeAddress, markupCleaner } from '../../../views';
import { ask } from './ask';
import type { Tool } from './tools';

interface Format {
  title: string;
  icon: string;
  tag?: string;
  on(editor: Squire): unknown;
  off?(editor: Squire): unknown;
}

const formats = {
  bold: { title: 'Bold', icon: bold, tag: 'B', on: editor => editor.bold(), off: editor => editor.removeBold() },
  italic: { title: 'Italic', icon: italic, tag: 'I', on: editor => editor.italic(), off: editor => editor.removeItalic() },
  underline: { title: 'Underline', icon: underline, tag: 'U', on: editor => editor.underline(), off: editor => editor.removeUnderline() },
  list: { title: 'List', icon: list, tag: 'UL', on: editor => editor.makeUnorderedList(), off: editor => editor.removeList() },
  numbers: { title: 'Numbered list', icon: numbers, tag: 'OL', on: editor => editor.makeOrderedList(), off: editor => editor.removeList() },
  link: { title: 'Link', icon: link, tag: 'A', on: makeLink, off: editor => editor.removeLink() },
  heading: { title: 'Heading', icon: heading, tag: 'H2', on: editor => makeBlocks(editor, 'h2'), off: editor => makeBlocks(editor, 'p') },
  quote: { title: 'Quote', icon: quote, tag: 'BLOCKQUOTE', on: editor => editor.increaseQuoteLevel(), off: editor => editor.removeQuote() },
  clear: { title: 'Clear formatting', icon: clear, on: editor => editor.removeAllFormatting() },
} satisfies { [name: string]: Format };

export type RichTextTool = keyof typeof formats;
export type RichText = Awaited<ReturnType<typeof startRichText>>;

interface Listener {
  change(markup: string): void;
  /** Called when other tools are on, because the cursor has moved. */
  move(): void;
}

export async function startRichText(el: HTMLElement, markup: string, { change, move }: Listener) {
  const editor = new Squire(el, { blockTag: 'P', sanitizeToDOMFragment: await markupCleaner() });
  const read = () => (el.textContent.trim() || el.querySelector('img, hr, table, video') ? editor.getHTML() : '');
  let last = '';

  /** The editor tidies what it is given. That is no change, and is not written. */
  const show = (given: string) => {
    editor.setHTML(given);
    last = read();
  };
  const commit = () => {
    const now = read();
    if (now !== last) change((last = now));
  };
  const toolOf = ({ title, icon, tag, on, off }: Format): Tool => {
    const isOn = () => !!tag && editor.hasFormat(tag);
    return { title, icon, isActive: tag ? isOn() : undefined, run: () => (isOn() ? off! : on)(editor.focus()) };
  };

  show(markup);
  editor.addEventListener('input', commit).addEventListener('pathChange', move);
  editor.addEventListener('willPaste', event => dropLook((event as CustomEvent<{ fragment: DocumentFragment }>).detail.fragment));
  return {
    show,
    commit,
    tools: (names = Object.keys(formats) as readonly RichTextTool[]) => names.map(name => toolOf(formats[name])),
    lock(isLocked: boolean) {
      el.contentEditable = String(!isLocked);
    },
    destroy: () => editor.destroy(),
  };
}

/** What is pasted keeps its structure, but takes the look of its new place: the white letters of a dark window could not be read here. */
function dropLook(pasted: DocumentFragment) {
  for (const el of pasted.querySelectorAll('*')) {
    // Google Docs puts the whole text into a <b> that is not bold, and a picture of Word's lies in a file of that computer.
    if (el.matches('span, b[style*="normal"], img:not([src])')) el.replaceWith(...el.childNodes);
    for (const name of ['style', 'class', 'bgcolor']) el.removeAttribute(name);
    // The lines of most tables are a part of their look, and without any "Floor 1" and "9:00" would run together.
    if (el.matches('table')) el.setAttribute('border', '1');
  }
}

async function makeLink(editor: Squire) {
  const selection = editor.getSelection().cloneRange();
  const typed = await ask({
    title: 'Insert a link',
    field: { label: 'Address', placeholder: 'https://', fieldType: 'url', maxlength: 2000 },
    saveLabel: 'Insert',
    check: address => !addressToOpen(address) && 'Enter a web address, an email address or a phone number',
  });
  if (typed) editor.focus().setSelection(selection).makeLink(completeAddress(typed));
}

function makeBlocks(editor: Squire, tag: 'h2' | 'p') {
  editor.modifyBlocks(blocks => {
    for (const block of blocks.querySelectorAll('p, h1, h2, h3, h4, h5, h6, div:not(:has(p, div))')) {
      const other = document.createElement(tag);
      other.append(...block.childNodes);
      block.replaceWith(other);
    }
    return blocks;
  });
}
