import { html, nothing } from 'lit-html';
import { nowhere, type Spot } from '../../../lib/admin/submissions';
import { config } from '../../../lib/config';
import { getLogger } from '../../../lib/log';
import { GoogleMap } from '../../../lib/map';
import { View } from '../../../lib/views';
import { addressAt, embeddedMapOf } from '../../../platform/maps/embedded';

/** Where a submission was made: Google's map with the address, or without a key our plain one. */
export class SubmissionPlace extends View<Spot> {
  static override className = 'stack';

  private readonly point = { lat: this.options.latitude ?? 0, lng: this.options.longitude ?? 0 };
  private readonly isUnrecorded = this.point.lat === nowhere && this.point.lng === nowhere;
  private readonly hasMap = !!this.point.lat && !!this.point.lng && !this.isUnrecorded;
  private address?: string;

  override onShow() {
    if (this.hasMap && config.googleMapsApiKey) void this.findAddress();
  }

  override template() {
    const { point, address } = this;
    const key = config.googleMapsApiKey;
    if (this.isUnrecorded) return html`<p class="quiet">Location information was unable to be recorded when this submission was saved.</p>`;
    if (!this.hasMap) return nothing;
    const label = `Location: ${point.lat}, ${point.lng}`;
    if (!key) return this.place('map', () => new GoogleMap({ fieldId: 'SubmissionLocation', label, markers: [this.options], height: 320 }));
    return html`
      <p><b>Location:</b> ${address ? html`<span class="google-maps-address">${address}</span>` : nothing}</p>
      <iframe class="google-maps-embedded" title="Map" src=${embeddedMapOf(point, key)} width="100%" height="320" style="border: 0"
        allowfullscreen></iframe>`;
  }

  private async findAddress() {
    try {
      this.address = await addressAt(this.point, config.googleMapsApiKey);
      this.render();
    } catch (problem) {
      getLogger('VESKA.Core').error('Could not geocode lat/long', { ...this.point, problem });
    }
  }
}
