/*
 * Shows contacts, the last position and, during a welfare alert, the button that closes it. Two
 * versions of the resident are read: the draft says whether curfew monitoring is on, so that
 * switch acts here before it is saved, while everything else comes from the model.
 */
import heartbeat from '@tabler/icons/outline/heartbeat.svg?raw';
import noPin from '@tabler/icons/outline/map-pin-off.svg?raw';
import { html, nothing } from 'lit-html';
import { isEmpty, isOn } from '../../../../lib/entity';
import { busy, callTo, icon, isFocusLost, View } from '../../../../lib/views';
import { residentStatusEnum } from '../../../values';
import { closeStatus } from '../close-status';
import type { Resident } from '../given';
import { guardiansOf } from './guardian';
import { GoogleMapLocationView } from './location';

/** Beside the form: whom to call, where the resident was last seen if monitored, and the way to close their welfare alert. */
export class Whereabouts extends View<{ model: Resident; draft: Resident }> {
  static override className = 'whereabouts';

  override onShow() {
    // No other field of the draft is read here, so other edits need no redraw.
    this.listenTo(this.options.draft, 'change:curfew_configuration', this.redraw);
  }

  override template() {
    return html`
      ${this.contacts()}
      ${this.position()}
      ${
        this.model.get('status') === residentStatusEnum.WELFARE_ALERT
          ? html`
        <button type="button" class="button danger close-welfare-alert" @click=${(event: Event) => busy(event, () => this.closeAlert())}>
          ${icon(heartbeat)}Close welfare alert
        </button>`
          : nothing
      }`;
  }

  /**
   * With neither phone nor guardian there is no list at all. A number that callTo gives no link
   * for is still shown, without an href.
   */
  private contacts() {
    const phone = this.model.related('member_id')?.get('phone');
    const guardians = guardiansOf(this.model);
    if (!phone && !guardians.length) return nothing;
    return html`
      <dl>
        ${phone ? html`<div><dt>Phone</dt><dd><a href=${callTo(phone) ?? nothing}>${phone}</a></dd></div>` : nothing}
        ${guardians.length ? html`<div><dt>Guardians</dt><dd>${guardians}</dd></div>` : nothing}
      </dl>`;
  }

  /**
   * Three checks in turn: monitoring off hides even a known position; a missing coordinate gives a
   * text that depends on tracking; otherwise the map appears, with a note if tracking is off. A
   * resident with both location_tracking and opt_out on counts as not tracked.
   */
  private position() {
    const [lat, lng] = [this.model.get('latitude'), this.model.get('longitude')];
    if (!isOn(this.options.draft.get('curfew_configuration'))) return noMap('The last position is shown while curfew monitoring is on.');
    const isTracked = isOn(this.model.get('location_tracking')) && !isOn(this.model.get('opt_out'));
    if (isEmpty(lat) || isEmpty(lng)) return noMap(isTracked ? 'No position has been reported yet.' : 'Location tracking is off.');
    // The key holds the coordinates, so a new position gets a map of its own. The view formats
    // them with toFixed, which needs real numbers.
    return html`
      ${this.place(`${lat} ${lng}`, () => new GoogleMapLocationView({ position: { lat: Number(lat), lng: Number(lng) } }))}
      ${isTracked ? nothing : html`<p class="notes">Location tracking is off: this may be an old position.</p>`}`;
  }

  private async closeAlert() {
    if (!(await closeStatus(this.model))) return;
    // The button has gone with the alert.
    if (isFocusLost()) this.el.closest('form')?.querySelector<HTMLElement>('.veska-submit-button')?.focus();
  }
}

const noMap = (text: string) => html`<p class="no-map">${icon(noPin)}${text}</p>`;
