import chevronLeft from '@tabler/icons/outline/chevron-left.svg?raw';
import { html, nothing } from 'lit-html';
import { icon } from '../views';
import type { Administration } from './administration';

/** Above every screen but the list: where one is, and the way back to where records are found. */
export const heading = (admin: Administration, title: string) => html`
  <header class="admin-heading">
    ${admin.isAt(admin.listRoute) || admin.hosting?.skipsList?.() ? nothing : html`<a href=${admin.href(admin.listRoute)}>${icon(chevronLeft)}${admin.texts.plural}</a>`}
    <h1>${title}</h1>
  </header>`;

export const backButton = (back: () => void) =>
  html`<button type="button" class="button quiet veska-back-button" @click=${() => back()}>${icon(chevronLeft)}Back</button>`;
