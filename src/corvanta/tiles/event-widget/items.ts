/*
 * Draws events for the widget in two forms: a line that unfolds to show its details, and a news
 * card whose title opens a popup with the full report. The views fetch nothing and read everything
 * from the event they are given. Relations such as `feature_image` and `propertys` must therefore
 * be loaded with it, or the parts that use them stay empty.
 */
import { html, nothing } from 'lit-html';
import { icon, LightboxRegion, View } from '../../../lib/views';
import { fullDomain } from '../../formats';
import type { Event } from '../../records';
import { ProjectIcons } from '../../views';
import { dayOfMonth, formatted, placesOf, priceText, shortMonth } from '../../events/card/wording';
import { photoAddresses, photoGrid } from '../../events/shared';

/**
 * Made once and shared by the views below. The first turns half past six in the evening into "6:30
 * PM".
 */
const [timeOfDay, dayAndTime, longDate] = [formatted('h:mm A'), formatted('dddd, MMMM DD h:mm'), formatted('MMMM DD, YYYY')];

/** One event as a line that unfolds. */
export class CorvantaEventWidgetTileEventListView extends View<{ model: Event }> {
  /**
   * As a `details` element the browser folds and unfolds it, so the view keeps no open or closed
   * state. The `summary` in the template is the part that stays visible.
   */
  static override tag = 'details';
  static override className = 'card widget-event';

  override template() {
    const event = this.model;
    const start = event.get('start');
    // Needs both the loaded picture record and an id above 0, so an event whose id is null or 0
    // gets no image.
    const hasPicture = event.related('feature_image') && Number(event.get('feature_image')) > 0;
    const splash = hasPicture ? html`<img src="${fullDomain()}/Corvanta/img/eventsplash.jpg" loading="lazy" alt="">` : nothing;
    return html`
      <summary>
        <time>${shortMonth(start)} <b>${dayOfMonth(start)}</b> ${timeOfDay(start)}</time>
        ${splash}
        <div>
          <small>${placesOf(event).join(', ')}</small>
          <h2>${event.get('name')}</h2>
          <small>${event.isFree ? 'FREE' : `AUD ${priceText(event.get('ticket_price'))}`}</small>
        </div>
        ${icon(ProjectIcons.iconArrowDown)}
      </summary>
      <div class="stack">
        ${splash}
        <p><b>Event Date:</b> ${dayAndTime(start)} to ${dayAndTime(event.get('end'))}</p>
        <p><b>Event Information:</b> ${event.get('summary')}</p>
      </div>`;
  }
}

/** A shared event, which opens its whole report. */
export class NewsItem extends View<{ model: Event }> {
  static override tag = 'article';
  static override className = 'card widget-news';

  override template() {
    // The card shows one photo at most, while the popup shows them all. An event without photos
    // passes an empty list to the grid.
    const event = this.model;
    return html`
      ${photoGrid(photoAddresses(event).slice(0, 1))}
      <small>${longDate(event.get('modified'))}</small>
      <h2><button type="button" @click=${this.open}>${event.get('name')}</button></h2>
      <p>${event.get('post_summary')}</p>`;
  }

  private open() {
    // The popup gets the same event record, so opening it needs no further request. The label
    // gives the lightbox a name.
    LightboxRegion.show(new EventWidgetPostPopup({ model: this.model }), { width: '36rem', label: this.model.displayText });
  }
}

class EventWidgetPostPopup extends View<{ model: Event }> {
  static override className = 'shared-event widget-popup';

  override template() {
    const event = this.model;
    // Splits off the first property so that the rest is only counted: three properties give the
    // name of the first "and 2 more.", a single one just its name. Without any, or with the
    // relation not loaded, the line is left out.
    const [first, ...others] = event.related('propertys')?.models ?? [];
    return html`
      ${photoGrid(photoAddresses(event))}
      <small>${longDate(event.get('modified'))}</small>
      <h2>${event.get('name')}</h2>
      <p>${event.get('post_summary')}</p>
      <div>
        <small>Event Date: ${longDate(event.get('start'))}</small>
        ${first ? html`<small>Properties: ${first.displayText}${others.length ? ` and ${others.length} more.` : ''}</small>` : nothing}
        <small>Event ID: ${event.id}</small>
      </div>`;
  }
}
