/*
 * Draws a map around one position and a line of text beneath it. The text starts as coordinates
 * and turns into an address once the map has been shown and the lookup has answered.
 */
import { html } from 'lit-html';
import { GoogleMapView, type Point } from '../../../../lib/map';
import { View } from '../../../../lib/views';

const fixedMap = {
  zoom: 16,
  draggable: false,
  zoomControl: false,
  scrollwheel: false,
  disableDoubleClickZoom: false,
  streetViewControl: false,
  fullscreenControl: false,
  scaleControl: true,
};

/** A map that stands still, with one marker and its address. */
export class GoogleMapLocationView extends View<{ position: Point }> {
  static override className = 'location';

  private address?: string;

  override template() {
    // Latitude 51.5 and longitude -0.1234567 read as 51.50000, -0.12346 until an address is there.
    const { lat, lng } = this.options.position;
    return html`
      ${this.place('map', () => this.makeMap())}
      <p>Last position: <span id="current-location-text">${this.address ?? `${lat.toFixed(5)}, ${lng.toFixed(5)}`}</span></p>`;
  }

  private makeMap() {
    const { position } = this.options;
    const view = new GoogleMapView({ mapCenter: position, googleMapOptions: fixedMap });
    // The map is relied on only once this event has come, so marker and lookup both wait for it.
    return view.on('veska:exntension:map:mapShown', async () => {
      view.map!.addMarker(position, 'Last position');
      // Without an address the coordinates stay.
      this.address = await view.map!.addressAt(position).catch(() => undefined);
      this.render();
    });
  }
}
