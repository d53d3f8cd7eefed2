import { html } from 'lit-html';
import { control } from '../definition';
import { numberOf, scaleOf, track, type ScaleOptions } from './scale';

/** A bare slider for one number. */
export const SliderField = control<number, ScaleOptions>('SliderField', {
  event: 'onSliderChanged',
  read: (stored, { options }) => numberOf(stored) ?? scaleOf(options).min,
  draw: field => html`<span class="veska-slider">
    ${track(scaleOf(field.options), field.value, field.isLocked, field.attributes(), value => field.change(value))}
  </span>`,
});
