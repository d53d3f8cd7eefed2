import { nothing, type TemplateResult } from 'lit-html';
import { isTemplateResult } from 'lit-html/directive-helpers.js';
import { View, type AnyView } from '../view';

/** Makes a cell's content fit for its owner's template. A string is always text, and 0 is a value. */
export function drawnCell(content: unknown, owner: AnyView) {
  if (content instanceof View) return owner.place(content, () => content);
  return content === false ? nothing : content;
}

/** What a person would read in a cell. */
export function plainText(content: unknown): string {
  if (content instanceof View) return textOfView(content);
  if (content instanceof Node) return content.textContent ?? '';
  if (Array.isArray(content)) return content.map(plainText).join('');
  if (isTemplateResult(content)) return textOfTemplate(content as TemplateResult); // Nothing here is compiled ahead.
  return typeof content === 'string' || typeof content === 'number' ? String(content) : '';
}

/** The text of a view. One that was made only to be read goes again, or every sorting would leave a listener on each record. */
function textOfView(view: AnyView) {
  const text = view.render().el.textContent.trim();
  if (!view.el.isConnected) view.destroy();
  return text;
}

function textOfTemplate({ strings, values }: TemplateResult) {
  const markup = strings.map((part, position) => part + plainText(values[position]).replace(/[<>]/g, '')).join('');
  return markup.replace(/<[^>]*>/g, '').trim();
}
