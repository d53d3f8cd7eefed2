/*
 * Draws a list of test cards and turns the chosen one into a payment method whose nonce names the
 * outcome. The selection lives only in the select element and is read at the time of the request.
 */
import { html, nothing, render } from 'lit-html';
import type { CardForm } from './form';

const testCards = [
  { lastFour: '1111', outcome: 'accepted' },
  { lastFour: '0002', outcome: 'declined' },
  { lastFour: '0119', outcome: 'lost', about: 'charged, then the connection is lost' },
];

/** Offers cards to choose from and no field to type in, so that nobody gives a real number to a development server. */
export function standInForm(container: HTMLElement): CardForm {
  render(
    html`
    <label class="veska-control">
      <span>Test card. Nothing is charged; the payment goes to the outbox.</span>
      <span class="veska-select">
        <select>${testCards.map(({ lastFour, outcome, about = outcome }) => html`<option>Visa ending in ${lastFour} (${about})</option>`)}</select>
      </span>
    </label>`,
    container,
  );

  return {
    async requestPaymentMethod() {
      // The options are drawn in the order of the table, so the index fits both.
      const { lastFour, outcome } = testCards[container.querySelector('select')!.selectedIndex]!;
      // The random number keeps two requests for the same card apart.
      const nonce = `stand-in-${outcome}-${crypto.getRandomValues(new BigUint64Array(1))}`;
      return { nonce, type: 'CreditCard', details: { cardType: 'Visa', lastFour } };
    },
    destroy: async () => void render(nothing, container),
  };
}
