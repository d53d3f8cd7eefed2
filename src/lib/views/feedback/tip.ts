import { html, nothing } from 'lit-html';
import { showMessage } from './messages';

const readingTime = 15_000;

/** Something that has an explanation: a mouse gets it by hovering, a finger and the keyboard by pressing. `label` names a mere sign. */
export const tipButton = (tip: string, content: unknown, label?: string) => html`
  <button type="button" class="tip-button" title=${tip} aria-label=${label ?? nothing}
    @click=${() => showMessage('message', tip, readingTime)}>${content}</button>`;
