/*
 * Draws a five by five grid with two sets of radio buttons, all working on one pair of chosen
 * levels. A press on a cell sets both levels and announces their product at once; a radio button
 * sets one and waits for the Done button. Each choice redraws, so that the grid and the buttons
 * agree.
 */
import { html } from 'lit-html';
import { View } from '../../views';
import { bandOf } from './bands';

const levels = [1, 2, 3, 4, 5];
const factors = ['Likelihood', 'Consequence'] as const;
type Factor = (typeof factors)[number];

/**
 * Numbers the matrices, so that the radio buttons of two on one page do not share a name and clear
 * each other.
 */
let made = 0;

/** A rating is likelihood times consequence: one press on the grid, or one choice of each. Raises "trigger:riskoption:selected". */
export class RiskMatrix extends View {
  static override className = 'matrix-wrapper';

  private readonly name = `riskMatrix${++made}`;
  private chosen: Partial<Record<Factor, number>> = {};

  constructor() {
    super({});
  }

  override template() {
    return html`
      <div class="matrix" role="group" aria-label="Risk">${levels.map(row => levels.map(column => this.cell(row, column)))}</div>
      <div class="veska-risk-matrix-radio-group-wrapper">${factors.map(factor => this.radios(factor))}</div>
      <button type="button" class="button secondary" @click=${this.announce}>Done</button>`;
  }

  private cell(Likelihood: number, Consequence: number) {
    const rating = Likelihood * Consequence;
    const press = (event: Event) => {
      event.stopPropagation();
      this.choose({ Likelihood, Consequence });
      this.announce();
    };
    // The products run from 1 to 25, which the bands cover in full, so a band is found for each
    // cell. The pressed mark compares levels, not ratings: 3 × 4 and 4 × 3 both give 12, yet only
    // one of them is marked.
    return html`<button type="button" class="${bandOf(rating)!.toLowerCase()}-risk-grid" data-risk-value=${rating}
      aria-label="${rating}, ${bandOf(rating)}: Likelihood ${Likelihood}, consequence ${Consequence}"
      aria-pressed=${this.chosen.Likelihood === Likelihood && this.chosen.Consequence === Consequence} @click=${press}>${rating}</button>`;
  }

  private radios(factor: Factor) {
    return html`<fieldset>
      <legend>${factor}</legend>
      <span class="levels">${levels.map(
        level => html`<label class="tick">
        <input type="radio" name="${this.name}${factor}" value=${level} .checked=${this.chosen[factor] === level}
          @change=${() => this.choose({ [factor]: level })}>${level}
      </label>`,
      )}</span>
    </fieldset>`;
  }

  private choose(levelsChosen: Partial<Record<Factor, number>>) {
    this.chosen = { ...this.chosen, ...levelsChosen };
    this.render();
  }

  private announce() {
    const { Likelihood, Consequence } = this.chosen;
    // Levels begin at 1, so a falsy one means not chosen yet, and nothing is raised.
    if (Likelihood && Consequence) this.trigger('trigger:riskoption:selected', Likelihood * Consequence);
  }
}
