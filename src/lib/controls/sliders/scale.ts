import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { enteredValue } from '../text/typing';

/** Questions keep their bounds as text. */
export interface ScaleOptions {
  min: number | string;
  max: number | string;
  step: number | string;
}
export interface Scale {
  min: number;
  max: number;
  step: number;
}

/** The number in a setting or an answer, if there is one. 0 is one. */
export const numberOf = (value: unknown) => (value == null || value === '' || Number.isNaN(Number(value)) ? undefined : Number(value));

export function scaleOf({ min, max, step }: Partial<ScaleOptions>): Scale {
  const bounds = [numberOf(min) ?? 1, numberOf(max) ?? 100];
  return { min: Math.min(...bounds), max: Math.max(...bounds), step: numberOf(step) || 1 };
}

export const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);

/** The browser's own slider. On Android it jumps to wherever a swipe begins that goes on to scroll the page: that is taken back. */
export function track({ min, max, step }: Scale, value: number, isLocked: boolean, attributes: unknown, move: (value: number) => void) {
  const share = max > min ? (within(value, min, max) - min) / (max - min) : 0;
  return html`<input type="range" ${attributes} min=${min} max=${max} step=${step} .value=${live(String(value))} style="--share: ${share}"
    ?disabled=${isLocked} @input=${(event: Event) => move(Number(enteredValue(event)))}
    @pointerdown=${({ currentTarget }: Event) => {
      (currentTarget as HTMLInputElement).defaultValue = String(value);
    }}
    @pointercancel=${({ currentTarget }: Event) => {
      const before = Number((currentTarget as HTMLInputElement).defaultValue);
      if (value !== before) move(before);
    }}>`;
}
