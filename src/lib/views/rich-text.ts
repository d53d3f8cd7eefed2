import { html, nothing } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import { until } from 'lit-html/directives/until.js';
import { withServerPictures } from './markup';

// A style sheet would reach the whole page, and a form could ask for a password in our name.
const forbidden = { FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'dialog'], USE_PROFILES: { html: true } };

/** Rich text that people wrote, without anything that could run. */
async function cleanMarkup(markup: string) {
  const { default: purifier } = await import('dompurify');
  return purifier.sanitize(markup, forbidden);
}

/** The same for an editor, which cannot wait while something is pasted. */
export async function markupCleaner() {
  const { default: purifier } = await import('dompurify');
  return (markup: string) => document.importNode(purifier.sanitize(markup, { ...forbidden, RETURN_DOM_FRAGMENT: true })!, true);
}

/** For templates: rich text that people wrote, cleaned before it is drawn. */
export function richText(markup: string | null | undefined) {
  const cleaned = () => (markup ? until(cleanMarkup(withServerPictures(markup)).then(unsafeHTML)) : nothing);
  return html`<div class="prose">${guard([markup], cleaned)}</div>`;
}
