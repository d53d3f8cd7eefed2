/*
 * Draws a labelled checkbox and works out its state from the list's settings, the collection's
 * query and the last press.
 */
import { html } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { AnyRecord } from '../../data';
import { isOn } from '../../entity';
import { View } from '../view';
import { answerOf, type ListSettings } from './options';

/** The switch over a list. It raises "toggle" with its new state. */
export class SuperListSwitch<R extends AnyRecord> extends View<{ settings: ListSettings<R> }> {
  static override className = 'veska-super-list-switch';

  /** For a switch that no filter stands behind. */
  private lastPressed?: boolean;

  override template() {
    const { settings } = this.options;
    return html`
      <label class="veska-check-box">
        <input type="checkbox" role="switch" .checked=${live(this.isOn())} ?disabled=${answerOf(settings.switchDisabled, settings)}
          @change=${this.toggle}>
        ${settings.switchText ?? 'Show Inactive'}
      </label>`;
  }

  /**
   * A function as `switchValue` decides alone. Otherwise the last press wins, but only where
   * `switchToggle` or `switchValue` is set, then `switchValue`, then the filter. An absent or null
   * filter value gives false even with `switchNegate`; with it, a value that counts as off gives
   * true.
   */
  private isOn() {
    const { settings } = this.options;
    const { switchValue, switchFilter = '', switchToggle, switchNegate = false, collection } = settings;
    if (typeof switchValue === 'function') return switchValue(settings);
    const filtered = collection.query.where?.[switchFilter];
    const byFilter = filtered !== undefined && filtered !== null && isOn(filtered) !== switchNegate;
    return (switchToggle === undefined && switchValue === undefined ? undefined : this.lastPressed) ?? switchValue ?? byFilter;
  }

  private toggle(event: Event) {
    this.lastPressed = (event.target as HTMLInputElement).checked;
    this.trigger('toggle', this.lastPressed);
  }
}
