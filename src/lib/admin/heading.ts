import { html, nothing } from 'lit-html';
import { wayBack } from '../views';
import type { Administration } from './administration';

/** Above every screen but the list: where one is, and the way back to where records are found. */
export const heading = (admin: Administration, title: string) => html`
  ${admin.isAt(admin.listRoute) || admin.hosting?.skipsList?.() ? nothing : wayBack(admin.href(admin.listRoute), admin.texts.plural)}
  <header class="admin-heading"><h1>${title}</h1></header>`;
