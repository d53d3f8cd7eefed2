import chevronLeft from '@tabler/icons/outline/chevron-left.svg?raw';
import { html, nothing } from 'lit-html';
import { icon } from '../views';
import type { Administration } from './administration';

/** Above every screen but the list: where one is, and the way back to where records are found. */
export const heading = ({ listRoute, texts, tile }: Administration, title: string) => html`
  <header class="admin-heading">
    ${tile.route === listRoute ? nothing : html`<a href=${tile.href(listRoute)}>${icon(chevronLeft)}${texts.plural}</a>`}
    <h1>${title}</h1>
  </header>`;
