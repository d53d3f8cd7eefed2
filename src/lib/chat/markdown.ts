import { html, nothing } from 'lit-html';
import { Marked, type MarkedToken, type Token, type TokenizerExtension, type Tokens } from 'marked';
import { charactersOf, splitAtEmoji } from './emoji';

interface Mention {
  type: 'mention';
  raw: string;
}

/** Found before emphasis, which would take the underscores of "@_tom_". */
const mention: TokenizerExtension = {
  name: 'mention',
  level: 'inline',
  start: text => text.search(/(?<!\S)[@#][\w-]/),
  tokenizer(text, before) {
    const [raw] = /^[@#][\w-]+/.exec(text) ?? [];
    return raw && !/\S$/.test(before.at(-1)?.raw ?? '') ? { type: 'mention', raw } : undefined;
  },
};

/** Tags and link definitions are left as the text that they are. */
const markdown = new Marked({
  breaks: true,
  extensions: [mention],
  tokenizer: { html: () => undefined, tag: () => undefined, def: () => undefined },
});

const deepest = 50;

/** Markdown with emoji and mentions. Its elements are built from tokens, so nothing that was typed can become markup. */
export function formatText(text: string) {
  const tokens = tokensOf(text);
  return tokens ? drawAll(tokens) : html`<p>${text}</p>`;
}

/** Nothing for a text that is nested beyond reason: one line of a thousand ">" would close the channel to all its readers. */
function tokensOf(text: string) {
  try {
    const tokens = markdown.lexer(text);
    return isDeeperThan(deepest, tokens) ? undefined : tokens;
  } catch {
    return undefined; // The lexer has run out of stack.
  }
}

const isDeeperThan = (levels: number, value: unknown): boolean =>
  value instanceof Object && (!levels || Object.values(value).some(inner => isDeeperThan(levels - 1, inner)));

function drawAll(tokens: Token[] = []): unknown[] {
  const isBeforeMention = (position: number) => tokens[position + 1]?.type === 'mention';
  return tokens.map((token, position) => (token.type === 'br' && isBeforeMention(position) ? ' ' : draw(token as MarkedToken | Mention)));
}

function draw(token: MarkedToken | Mention): unknown {
  switch (token.type) {
    case 'mention':
      return mentionLink(token.raw);
    case 'paragraph':
      return html`<p>${drawAll(token.tokens)}</p>`;
    case 'heading':
      return html`<p class="heading">${drawAll(token.tokens)}</p>`;
    case 'blockquote':
      return html`<blockquote>${drawAll(token.tokens)}</blockquote>`;
    case 'strong':
      return html`<strong>${drawAll(token.tokens)}</strong>`;
    case 'em':
      return html`<em>${drawAll(token.tokens)}</em>`;
    case 'del':
      return html`<del>${drawAll(token.tokens)}</del>`;
    case 'code':
      return html`<pre><code>${token.text}</code></pre>`;
    case 'codespan':
      return html`<code>${token.text}</code>`;
    case 'list':
      return list(token);
    case 'table':
      return table(token);
    case 'link':
    case 'image':
      return link(token);
    case 'br':
      return html`<br>`;
    case 'hr':
      return html`<hr>`;
    case 'space':
      return nothing;
    case 'escape':
      return token.text;
    case 'text':
      return token.tokens ? drawAll(token.tokens) : withEmoji(token.raw);
    default:
      return token.raw;
  }
}

function list({ ordered, items }: Tokens.List) {
  if (!ordered) return html`<ul>${items.map(({ tokens }) => html`<li>${drawAll(tokens)}</li>`)}</ul>`;
  // Markdown counts on from the first number, and would make the 12th and the 13th of "12. Pool" and "15. Party".
  const numbers = items.map(({ raw }) => parseInt(raw));
  const digits = String(numbers.reduce((one, other) => Math.max(one, other))).length; // "2027. Finally" is a list, too.
  const rows = items.map(({ tokens }, index) => html`<li value=${numbers[index]!}>${drawAll(tokens)}</li>`);
  return html`<ol style="padding-left: ${digits + 1.5}ch">${rows}</ol>`;
}

function table({ header, rows }: Tokens.Table) {
  const cell = ({ header, tokens }: Tokens.TableCell) => (header ? html`<th>${drawAll(tokens)}</th>` : html`<td>${drawAll(tokens)}</td>`);
  return html`<table><tbody>${[header, ...rows].map(row => html`<tr>${row.map(cell)}</tr>`)}</tbody></table>`;
}

/** A picture from elsewhere is only linked: drawn, it would tell its server who reads the channel. */
function link({ href, text, raw, tokens }: Tokens.Link | Tokens.Image) {
  if (!/^(https?|mailto|tel):/i.test(href)) return raw;
  const isBare = !/^!?\[/.test(raw);
  return html`<a href=${href} target="_blank" rel="noopener noreferrer">${isBare || !text ? text || href : drawAll(tokens)}</a>`;
}

function mentionLink(tag: string) {
  return tag.startsWith('@')
    ? html`<a href="#" class="mention participant" data-participant-screenname=${tag.slice(1)}>${tag}</a>`
    : html`<a href="#" class="mention channel" data-channel-name=${tag.slice(1)}>${tag}</a>`;
}

const withEmoji = (text: string) =>
  splitAtEmoji(text).map(piece =>
    typeof piece === 'string'
      ? piece
      : html`<span class="veska-chat-emoji" data-emoji-name=${piece.short_name} title=":${piece.short_name}:">${charactersOf(piece)}</span>`,
  );
