import { html } from 'lit-html';
import { View } from '../../../../lib/views';

export class GoogleMapLocationView extends View<{ position: { lat: number; lng: number } }> {
  static override className = 'location';

  override template() {
    const { lat, lng } = this.options.position;
    return html`<p id="current-location-text">Last position: ${lat.toFixed(5)}, ${lng.toFixed(5)}</p>`;
  }
}
