/*
 * Checks that a view's text goes on following its state after the browser's translation has
 * replaced the text node. The test imitates that replacement by hand, twice, because each later
 * drawing puts a plain text back.
 */
import { html } from 'lit-html';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../gallery/testing';
import { View } from '../views';
import { renewTranslatedTexts } from './translated-texts';

test('a text that the browser has translated follows what is drawn later', async () => {
  class Place extends View {
    state = 'Going';
    override template() {
      return html`<button>${this.state}</button>`;
    }
  }
  renewTranslatedTexts();
  const place = show(() => new Place({}));
  const button = page.getByRole('button');
  const translate = (words: string) => {
    const translation = document.createElement('font');
    translation.innerHTML = `<font>${words}</font>`;
    // lit-html keeps a marker comment in front of the text, so the text itself is the last child.
    button.element().lastChild!.replaceWith(translation);
  };

  translate('去');
  place.state = 'Get Tickets';
  place.render();
  await expect.element(button).toHaveTextContent(/^Get Tickets$/);
  translate('购票');
  place.state = 'Event Full';
  place.render();
  await expect.element(button).toHaveTextContent(/^Event Full$/);
});
