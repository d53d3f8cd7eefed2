import { html } from 'lit-html';
import { control } from '../definition';
import { numberOf, scaleOf, track, type ScaleOptions } from './scale';

/** A bare slider for one number. It starts at `value` where that is given, whatever the record says. */
export const SliderField = control<number, ScaleOptions, { hasMoved?: boolean }>('SliderField', {
  event: 'onSliderChanged',
  read: (stored, { options, hasMoved }) => numberOf(hasMoved ? stored : (options.value ?? stored)) ?? scaleOf(options).min,
  follow: field => {
    field.hasMoved = true;
  },

  draw(field) {
    const move = (value: number) => {
      field.hasMoved = true;
      field.change(value);
    };
    return html`<span class="veska-slider">${track(scaleOf(field.options), field.value, field.isLocked, field.attributes(), move)}</span>`;
  },
});
