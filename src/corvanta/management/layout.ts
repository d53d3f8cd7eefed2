import { html } from 'lit-html';
import { Tabs, View, type AnyView } from '../../lib/views';
import type { Property } from '../places';
import { propertyMark } from '../views';
import './management.css';

/** The heading of a page that is about one property. */
export const propertyTitle = (property: Property) =>
  html`<header class="page-title">${propertyMark(property)}<h1>${property.get('name')}</h1></header>`;

/** A view as a page of its own. Above a line of tabs the heading is only heard: the tabs say it to the eye. */
export const titled = (heading: string, view: AnyView) => new Titled({ heading, view });

/** Fields that belong together: their heading, with a note or a button under it, stands beside them. */
export const fieldCard = (heading: string, content: unknown, aside?: unknown) => html`
  <section class="card field-card" role="group" aria-label=${heading}>
    <header><h2>${heading}</h2>${aside}</header>
    <div class="veska-form">${content}</div>
  </section>`;

class Titled extends View<{ heading: string; view: AnyView }> {
  override template() {
    const { heading, view } = this.options;
    return html`
      <header class=${view instanceof Tabs ? 'only-heard' : 'page-title'}><h1>${heading}</h1><span class="end">${view.actionsAbove?.()}</span></header>
      ${this.place('view', () => view)}`;
  }
}
