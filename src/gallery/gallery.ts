/*
 * Frames the gallery: a bar with a link to each family, and the page of the one chosen below it.
 * The address's hash alone holds the choice, so links need no click handlers: a changed hash
 * renders the view again, and the template reads it anew.
 */
import { html } from 'lit-html';
import { View } from '../lib/views';
import { families, FamilyPage } from './family-page';

/** Everything that screens are made of, live and in each of its states. */
export class Gallery extends View {
  static override className = 'portal gallery';

  override onShow() {
    window.addEventListener('hashchange', () => this.render(), { signal: this.signal });
  }

  override template() {
    // An empty or unknown hash falls back to the first family.
    const family = families.find(name => `#${name}` === location.hash) ?? families[0]!;
    return html`
      <header class="portal-bar"><a class="brand" href="#">Gallery</a></header>
      <nav class="portfolio-bar" aria-label="Families">${families.map(
        name => html`
        <a href="#${name}" aria-current=${name === family ? 'page' : 'false'}>${titleOf(name)}</a>`,
      )}
      </nav>
      <main class="portal-page">${this.place(family, () => new FamilyPage({ family }))}</main>`;
  }
}

/**
 * "date-boxes" becomes "Date boxes".
 */
const titleOf = (family: string) => family.charAt(0).toUpperCase() + family.slice(1).replaceAll('-', ' ');
