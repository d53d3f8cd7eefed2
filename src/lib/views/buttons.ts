import chevronLeft from '@tabler/icons/outline/chevron-left.svg?raw';
import plus from '@tabler/icons/outline/plus.svg?raw';
import { html } from 'lit-html';
import { icon } from './icon';

/** The way back, by an address or a step. It stands above the title of a screen. */
export const wayBack = (way: string | (() => unknown), label = 'Back', className = 'veska-back-button') =>
  typeof way === 'string'
    ? html`<a class="way-back" href=${way}>${icon(chevronLeft)}${label}</a>`
    : html`<button type="button" class="way-back ${className}" @click=${() => way()}>${icon(chevronLeft)}${label}</button>`;

/** Adds a record to a list. Beside tabs on a phone only its sign is seen. */
export const addButton = (press: (event: Event) => unknown, text = 'Add', isHidden = false) => html`
  <button type="button" class="button veska-add-button veska-button-add" ?hidden=${isHidden} @click=${press}>${icon(plus)}<span>${text}</span></button>`;
