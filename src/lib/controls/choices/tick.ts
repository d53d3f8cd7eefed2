import { html, nothing } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { colourOf, type Content } from '../label';

interface Tick {
  text: Content;
  isOn: boolean;
  isLocked?: boolean;
  type?: 'checkbox' | 'radio';
  /** What `attributes` gives. */
  given?: unknown;
  colour?: string;
  press(isOn: boolean): void;
}

/** One box or radio button of several, with its text. */
export const tick = ({ text, isOn, isLocked, type = 'checkbox', given, colour, press }: Tick) => html`
  <label class="tick ${isOn ? 'checked' : ''}" style=${colourOf(colour) ?? nothing}>
    <input type=${type} ${given} .checked=${live(isOn)} ?disabled=${isLocked} @change=${() => press(!isOn)}>${text}
  </label>`;

/** The list with or without one value. */
export const toggled = (values: readonly string[], value: string, isOn: boolean) => [
  ...values.filter(other => other !== value),
  ...(isOn ? [value] : []),
];
