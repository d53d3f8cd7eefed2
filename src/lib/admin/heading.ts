import chevronLeft from '@tabler/icons/outline/chevron-left.svg?raw';
import { html, nothing } from 'lit-html';
import { icon } from '../views';
import type { Administration } from './administration';

/** Above every screen but the list: where one is, and the way back to the list. */
export const heading = ({ hasList, texts, tile }: Administration, title: string) => html`
  <header class="admin-heading">
    ${hasList ? html`<a href=${tile.href('')}>${icon(chevronLeft)}${texts.plural}</a>` : nothing}
    <h1>${title}</h1>
  </header>`;
