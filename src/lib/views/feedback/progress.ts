import { html, nothing, svg } from 'lit-html';
import { styleMap } from 'lit-html/directives/style-map.js';
import type { AnyRecord } from '../../data';
import { View } from '../view';

type ByRecord<Value> = Value | ((record: AnyRecord | undefined) => Value);

interface Fraction {
  /** From 0 to 1. When it is not given, or 0, the record's `attribute` counts. */
  value?: number | string | ((record: AnyRecord | undefined, options: Fraction) => number | string);
  model?: AnyRecord;
  attribute?: string;
}

interface BarOptions extends Fraction {
  /** True, as when not given: the percentage. */
  caption?: boolean | string | ((options: BarOptions) => unknown);
  /** Green on red. Without it the bar has the brand's colours. */
  inlineStyle?: boolean;
}

interface CircleOptions extends Fraction {
  /** The address of a picture in the middle. */
  image?: ByRecord<string>;
  caption?: ByRecord<string>;
  colour?: ByRecord<string>;
  /** The colour of a thin line along the completed part. */
  outline?: ByRecord<string>;
  /** How it looks while there is no progress at all. */
  noProgressColour?: ByRecord<string>;
  noProgressFade?: number;
  animate?: boolean;
}

export class ProgressBar extends View<BarOptions> {
  static override className = 'veska-progress-bar-wrapper';

  getProgress() {
    return fractionOf(this.options);
  }

  override template() {
    const { caption = true, inlineStyle = true } = this.options;
    const percent = percentOf(this.getProgress());
    const text = caption === true ? `${percent}%` : typeof caption === 'function' ? caption(this.options) : caption;
    return html`
      <div class="veska-progress-bar-total ${inlineStyle ? 'signal' : ''}" role="progressbar" aria-label="Progress" aria-valuenow=${percent}>
        <div class="veska-progress-bar-completed" style=${`width:${percent}%`}></div>
      </div>
      ${text ? html`<span>${text}</span>` : nothing}`;
  }
}

/** A ring that follows its record. A press raises "trigger:onClicked" with the record. */
export class ProgressCircle extends View<CircleOptions> {
  static override className = 'veska-progress-circle';

  getProgress() {
    return fractionOf(this.options);
  }

  /** Shows caption and picture anew, after a change that the record has not announced. */
  setCaption() {
    this.render();
  }

  /** Moves the ring from where it stands to the present fraction. */
  animateProgress() {
    this.render();
  }

  override template() {
    const { model, noProgressFade = 0.8, animate = true } = this.options;
    const [image, caption, colour, outline, idleColour] = (['image', 'caption', 'colour', 'outline', 'noProgressColour'] as const).map(
      name => forRecord(this.options[name], model),
    );
    const percent = percentOf(this.getProgress());
    const look = { '--done': percent, '--ring': colour, '--outline': outline, '--idle': idleColour, opacity: percent ? 1 : noProgressFade };
    return html`
      <button type="button" class="veska-progress-circle-wrapper ${percent ? '' : 'idle'} ${animate ? 'animated' : ''}" style=${styleMap(look)}
        aria-label="${caption ?? 'Progress'}: ${Math.round(percent)}%" @click=${() => this.trigger('trigger:onClicked', model)}>
        <svg class="veska-progress-circle-progress" viewBox="0 0 100 100" aria-hidden="true">
          ${ring('track', 44)}${ring('done', 44)}${outline ? ring('outline', 49) : nothing}
        </svg>
        ${image ? html`<img class="veska-progress-circle-image" src=${image} alt="">` : nothing}
      </button>
      ${caption ? html`<p class="veska-progress-circle-caption">${caption}</p>` : nothing}`;
  }
}

const ring = (part: string, radius: number) => svg`<circle class=${part} cx="50" cy="50" r=${radius} pathLength="100"></circle>`;

const forRecord = <Value extends number | string>(option: ByRecord<Value> | undefined, record?: AnyRecord) =>
  typeof option === 'function' ? option(record) : option;

function fractionOf(options: Fraction) {
  const { value, model, attribute = 'progress' } = options;
  const given = typeof value === 'function' ? value(model, options) : value || model?.get(attribute);
  return Math.min(1, Math.max(0, parseFloat(String(given)) || 0));
}

/** 0.07 times 100 is 7.000000000000001. */
const percentOf = (fraction: number) => Number((fraction * 100).toPrecision(12));
