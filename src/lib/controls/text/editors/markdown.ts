import quote from '@tabler/icons/outline/blockquote.svg?raw';
import bold from '@tabler/icons/outline/bold.svg?raw';
import code from '@tabler/icons/outline/code.svg?raw';
import heading from '@tabler/icons/outline/heading.svg?raw';
import italic from '@tabler/icons/outline/italic.svg?raw';
import link from '@tabler/icons/outline/link.svg?raw';
import numbers from '@tabler/icons/outline/list-numbers.svg?raw';
import list from '@tabler/icons/outline/list.svg?raw';
import table from '@tabler/icons/outline/table.svg?raw';
import { marked, type Token } from 'marked';
import OverType, { markdownActions as actions, type Theme } from 'overtype';
import { serverAddress } from '../../../data';
import type { Tool } from './tools';

const emptyTable = '\n\n| Column 1 | Column 2 |\n| -------- | -------- |\n| Text     | Text     |\n\n';

const theme: Theme = {
  name: 'house',
  colors: {
    bgPrimary: 'transparent',
    bgSecondary: 'transparent',
    text: 'var(--ink)',
    cursor: 'var(--ink)',
    strong: 'var(--ink)',
    em: 'var(--ink)',
    h1: 'var(--brand-ink)',
    h2: 'var(--brand-ink)',
    h3: 'var(--brand-ink)',
    link: 'var(--brand-ink)',
    listMarker: 'var(--brand-ink)',
    code: 'var(--ink)',
    codeBg: 'var(--ground)',
    blockquote: 'var(--ink-quiet)',
    hr: 'var(--ink-quiet)',
    syntaxMarker: 'var(--ink-quiet)',
    selection: 'oklch(from var(--brand) l c h / 0.25)',
  },
};

export type Markdown = ReturnType<typeof startMarkdown>;

export function startMarkdown(el: HTMLElement, text: string, change: (text: string) => void) {
  // Its own growing with the text is left off: it never lets go of the window.
  const looks = { theme, padding: '12px 16px', fontSize: 'var(--text-dense)' };
  const editor = new OverType(el, { ...looks, value: text, placeholder: '', spellcheck: true })[0]!;
  const { textarea } = editor;
  // The tip with a link's address floated over whatever stood near, also where nobody was writing. The text shows the address.
  editor.linkTooltip.destroy();
  Object.assign(editor.linkTooltip, { show() {}, hide() {} }); // It is still told of each event.
  textarea.addEventListener('input', () => change(textarea.value));

  const insert = (inserted: string, at = textarea.selectionEnd) => {
    textarea.focus();
    textarea.setSelectionRange(at, at);
    // Behind a dialog it cannot be focused, and the browser's own inserting would write into whatever is.
    if (document.activeElement === textarea) return editor.insertAtCursor(inserted);
    textarea.setRangeText(inserted);
    textarea.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const tool = (title: string, icon: string, act: (area: HTMLTextAreaElement) => void): Tool => ({
    title,
    icon,
    run() {
      textarea.focus();
      act(textarea);
      textarea.dispatchEvent(new Event('input', { bubbles: true }));
    },
  });

  return {
    textarea,
    insert,
    tools: [
      tool('Bold', bold, actions.toggleBold),
      tool('Italic', italic, actions.toggleItalic),
      tool('Heading', heading, actions.toggleH2),
      tool('Code', code, actions.toggleCode),
      tool('Quote', quote, actions.toggleQuote),
      tool('List', list, actions.toggleBulletList),
      tool('Numbered list', numbers, actions.toggleNumberedList),
      tool('Link', link, area => actions.insertLink(area)),
      tool('Table', table, () => insert(emptyTable)),
    ],
    /** The markup of a text, not cleaned yet. */
    markupOf: (source: string) => marked.parse(source, { async: false, walkTokens: pointAtServer }),
    show: (value: string) => editor.setValue(value),
    lock(isLocked: boolean) {
      textarea.disabled = isLocked;
    },
    destroy: () => editor.destroy(),
  };
}

/** An upload is referred to by its path, and the app's own origin serves none. */
function pointAtServer(token: Token) {
  if ((token.type === 'image' || token.type === 'link') && !token.href.startsWith('//')) token.href = serverAddress(token.href);
}
