/*
 * Draws four tiles as HTML: two menus of pages, a logo and a language line. Both menus share one
 * list of links, made anew from the caller's pages at each drawing. Text from records goes through
 * the `html` template, which escapes it.
 */
import { html } from 'hono/html';
import type { Row } from '../../database';
import { imageAddress, menuPages, styleOf, type Drawing } from '../../pages';
import type { Caller } from '../../records';

export function menu(settings: Row, { caller }: Drawing) {
  const { title, title_image, font_size, padding } = settings;
  const picture = imageOf(caller, title_image);
  // A size of 1.5 becomes `1.5em`; an empty or zero one gives 0, without a unit.
  const style = styleOf({
    background: settings.background_colour,
    color: settings.font_colour,
    'font-family': settings.font,
    'font-size': Number(font_size) && `${font_size}em`,
    'justify-content': settings.justify,
    '--item': settings.menu_item_colour,
    '--highlight': settings.highlight_colour,
    '--border': settings.border_colour,
    '--padding': padding && `${padding}em`,
  });
  return html`
    <nav class="colour-menu" style="${style}" aria-label="${title || 'Pages'}">
      ${(title || picture) && html`<b>${picture && html`<img src="${picture}" alt="">`}${title}</b>`}
      ${pageLinks(caller)}
    </nav>`;
}

export const listMenu = (_: Row, { caller }: Drawing) =>
  html`<nav class="list-menu" aria-label="Pages"><ul>${pageLinks(caller).map(link => html`<li>${link}</li>`)}</ul></nav>`;

export function siteLogo(_: Row, { caller }: Drawing) {
  const { site_name, site_logo } = caller.server.settings();
  const logo = imageOf(caller, site_logo);
  return html`<a class="brand site-logo" href="/">${logo && html`<img src="${logo}" alt="">`}${site_name}</a>`;
}

/** This server translates nothing, so it offers the one language that the site has. */
export function siteLanguage(_: Row, { caller }: Drawing) {
  const code = caller.server.settings().site_language ?? '';
  // `de` is named in its own language, as Deutsch. The pattern is tested first because Intl throws
  // on a malformed tag: `german!` is shown as it stands, and an empty code becomes English.
  const name = /^[a-z]{2}(-[a-z]{2})?$/i.test(code) ? new Intl.DisplayNames([code], { type: 'language' }).of(code) : code || 'English';
  return html`<p class="site-language">Language: ${name}</p>`;
}

/**
 * The home page is linked as `/`, whatever its slug.
 */
const pageLinks = (caller: Caller) =>
  menuPages(caller).map(({ name, slug, home_page }) => html`<a href="/${home_page ? '' : slug}">${name}</a>`);

const imageOf = ({ server }: Caller, id?: number) => imageAddress(server.records('Core.Image').first({ id }));
