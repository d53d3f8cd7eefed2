/*
 * Shows a context menu on a button, opened by a click or by the menu's own default event. The menu
 * is tied to the button through lit's ref directive rather than in the template, and its mute
 * state lives in a closure, one per call.
 */
import { html } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { Menu, showMessage } from '../../lib/views';
import { group } from '../example';

function withMenu(label: string, bindEventName?: string) {
  let isMuted = false;
  const menu = new Menu({
    title: 'Mia Reed',
    bindEventName,
    items: [
      { label: 'Send a message', callback: () => showMessage('success', 'The message has been sent.') },
      {
        // A function instead of a fixed text, so the label can follow isMuted when it is evaluated
        // again.
        label: () => (isMuted ? 'Unmute' : 'Mute'),
        callback: () => {
          isMuted = !isMuted;
        },
      },
      { label: html`Remove from <strong>Level 9</strong>` },
    ],
  });
  // The ref callback receives the element when it is rendered and undefined when it is removed, so
  // the menu is unbound along with its button.
  return html`<button type="button" class="button secondary" ${ref(el => (el ? menu.bindTo(el) : menu.unbind()))}>${label}</button>`;
}

export const menus = group({
  title: 'Context menus',
  note: 'Menu',
  examples: { 'at a click': () => withMenu('More', 'click'), 'at a right click': () => withMenu('Mia Reed') },
});
