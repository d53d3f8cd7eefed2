import type { CardForm } from './form';

export type * from './form';

/**
 * Draws the card form of whoever has issued the client token: Braintree's drop-in from its script, or the development server's stand-in.
 * The card's number never leaves the form.
 */
export async function createCardForm(container: HTMLElement, token: string, script: string): Promise<CardForm> {
  if (token === 'stand-in') return (await import('./stand-in')).standInForm(container);
  return (await import('./braintree')).dropIn(container, token, script);
}
