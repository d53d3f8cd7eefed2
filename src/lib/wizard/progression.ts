/*
 * Shows progress as a bar and a number. `moveTo` gives the bar its new width at once, while a
 * timer redraws the number step by step until it arrives.
 */
import { html } from 'lit-html';
import { View } from '../views';

const tick = 10;
/** As long as the bar takes to grow. */
const duration = 500;

/** A bar, and a percentage that counts along with it. */
export class WizardProgressionView extends View<{ progress: number }> {
  static override className = 'veska-core-wizard-progression';

  private shown = this.options.progress;
  private timer?: ReturnType<typeof setInterval>;

  /**
   * From 20 to 60 the step is 40 * 10 / 500 = 0.8, so the number arrives after about 50 ticks.
   */
  moveTo(target: number) {
    this.options.progress = target;
    this.shown = Math.ceil(this.shown);
    const step = ((target - this.shown) * tick) / duration;
    // A move may begin during another; two timers would pull the number both ways.
    clearInterval(this.timer);
    this.timer = setInterval(() => {
      // The limit makes the last step land exactly on the target, without which the comparison
      // below might never stop the timer.
      this.shown = step > 0 ? Math.min(this.shown + step, target) : Math.max(this.shown + step, target);
      if (this.shown === target) clearInterval(this.timer);
      this.render();
    }, tick);
    this.render();
  }

  override template() {
    return html`
      <div class="veska-core-wizard-progression-bar"><i style="width: ${this.options.progress}%"></i></div>
      <span class="veska-core-wizard-progression-value">${Math.ceil(this.shown)}%</span>`;
  }

  override onDestroy() {
    clearInterval(this.timer);
  }
}
