/*
 * Shows a fixed list of spots as pins on a small labelled map without zoom or pan buttons. The
 * template places a map widget, and once its ground has loaded, showMarkers adds the pins, fits
 * the view around them and ties the map to later changes of the window size.
 */
import { html } from 'lit-html';
import { debounced, View } from '../views';
import { transferToGoogleLanlng } from './geometry';
import { mapWidget, type LiveMap } from './live-map';

interface Spot {
  latitude: number | string | null;
  longitude: number | string | null;
  name?: string;
}

interface GoogleMapOptions {
  fieldId: string;
  label: string;
  markers: readonly Spot[];
  /** Pixels; 200 unless given. */
  width?: number;
  height?: number;
}

/** The padding keeps the head of the topmost pin in view. */
const fitting = { maxZoom: 18, padding: 44 };
const resizePause = 500;

/** A labelled map of a fixed size that shows all of its markers. */
export class GoogleMap extends View<GoogleMapOptions> {
  static override className = 'veska-control static-map';

  override template() {
    const { fieldId, label, width = 200, height = 200 } = this.options;
    const setup = { id: `${fieldId}Map`, options: { streetViewControl: false, panControl: false, zoomControl: false } };
    return html`
      <label for=${fieldId} id="${fieldId}-label">${label}</label>
      <div class="map-frame" role="group" aria-labelledby="${fieldId}-label" style="width: ${width}px; height: ${height}px">
        ${this.place('map', () => mapWidget(setup, map => this.showMarkers(map)))}
      </div>`;
  }

  private showMarkers(map: LiveMap) {
    // The map opens asynchronously, so the view may be gone by the time this runs.
    if (this.isDestroyed) return;
    for (const spot of this.options.markers) map.addMarker(transferToGoogleLanlng(spot), spot.name);
    map.fitBounds(this.options.markers, fitting);
    const resizeSoon = debounced(this, resizePause, () => map.base.resize());
    // The listener sits on the window, which outlives the view, so it is bound to the view's
    // signal.
    window.addEventListener('resize', resizeSoon, { signal: this.signal });
  }
}
