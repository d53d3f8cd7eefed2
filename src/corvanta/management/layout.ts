import { html } from 'lit-html';
import type { Property } from '../places';
import { propertyMark } from '../views';
import './management.css';

/** The heading of a page that is about one property. */
export const propertyTitle = (property: Property) =>
  html`<header class="page-title">${propertyMark(property)}<h1>${property.get('name')}</h1></header>`;

/** Fields that belong together: their heading, with a note or a button under it, stands beside them. */
export const fieldCard = (heading: string, content: unknown, aside?: unknown) => html`
  <section class="card field-card" role="group" aria-label=${heading}>
    <header><h2>${heading}</h2>${aside}</header>
    <div class="veska-form">${content}</div>
  </section>`;
