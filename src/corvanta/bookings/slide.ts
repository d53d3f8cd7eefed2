/*
 * Gives the purchase slides their common ground: short ways to the event and emitter in the
 * options, a step forward, and the ticket summary. The small templates below are shared building
 * blocks for slides. Moving on is just a signal; the purchase view decides which slide comes next.
 */
import { html } from 'lit-html';
import { View } from '../../lib/views';
import { priceText } from '../events/card/wording';
import type { PurchaseOptions } from './purchase';

/** One step of a purchase. */
export class Slide extends View<PurchaseOptions> {
  static override className = 'stack purchase-slide';

  protected get event() {
    return this.options.event;
  }
  protected get vent() {
    return this.options.vent;
  }

  protected next() {
    this.vent.trigger('trigger:next-slide');
  }

  /** What is being bought, in the shape of a ticket. */
  protected ticket() {
    // The price is read from the event but the total from the order, so the two differ when
    // several tickets are bought.
    return html`
      <div class="ticket">
        <p>Purchase for <strong>${this.event.get('name')}</strong></p>
        <dl>
          <div><dt>Ticket Price:</dt><dd>${dollars(this.event.get('ticket_price'))}</dd></div>
          <div class="total"><dt>Total:</dt><dd>${dollars(this.model.get('total'))}</dd></div>
        </dl>
      </div>`;
  }
}

/**
 * The tabindex of -1 lets the purchase view put the focus here after a change of slide, without
 * adding a stop for the Tab key.
 */
export const heading = (text: string | null) => html`<h2 class="veska-dialog-content-title" tabindex="-1">${text}</h2>`;

export const mainButton = (label: string, press: (click: Event) => unknown, isReady = true) =>
  html`<button type="button" class="button expand" ?disabled=${!isReady} @click=${press}>${label}</button>`;

/**
 * Null and 0 both give "$0"; other amounts are worded by priceText.
 */
export const dollars = (amount: number | null) => (amount ? priceText(amount) : '$0');
