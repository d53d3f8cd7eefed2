/*
 * Puts Google's map behind the `BaseMap` interface. `openGoogleMap` waits for the library, creates
 * the map and hangs the pane on it through an overlay, whose `draw` passes on to `moved`. The
 * overlay's projection also converts between points and pixels, and is missing until Google has
 * attached the overlay. Points and bounds leave here as plain objects, so that callers never hold
 * Google's own.
 */
import { libraryOf } from '../script';
import type { BaseMap, Bounds, MapSetup, Pixel, Point } from './base-map';

/** As much of Google's scripting interface as is used here. */
interface Plain<Value> {
  /**
   * Google's own points have `lat` and `lng` as methods; this turns them into the plain numbers
   * that `Point` asks for.
   */
  toJSON(): Value;
}
interface GoogleMap {
  getCenter(): Plain<Point>;
  getBounds(): Plain<Bounds> | undefined;
  getZoom(): number;
  setCenter(point: Point): void;
  setZoom(zoom: number): void;
  fitBounds(bounds: Bounds, padding?: number): void;
}
interface OverlayView {
  setMap(map: GoogleMap | null): void;
  getPanes(): { overlayMouseTarget: Element };
  getProjection(): { fromLatLngToDivPixel(point: Point): Pixel; fromDivPixelToLatLng(pixel: Pixel): Plain<Point> } | undefined;
}
interface Autocomplete {
  getPlace(): { name?: string; geometry?: { location?: Plain<Point>; viewport?: Plain<Bounds> } };
}
interface Maps {
  Map: new (el: HTMLElement, options: object) => GoogleMap;
  OverlayView: new () => OverlayView;
  Point: new (x: number, y: number) => Pixel;
  Geocoder: new () => { geocode(request: { location: Point }, answer: (found: { formatted_address: string }[] | null) => void): void };
  places: { Autocomplete: new (input: HTMLInputElement, options: { fields: string[] }) => Autocomplete };
  event: {
    addListener(source: object, name: string, hear: () => void): void;
    addListenerOnce(source: object, name: string, hear: () => void): void;
    trigger(source: object, name: string): void;
    clearInstanceListeners(source: object): void;
  };
}

const script = 'https://maps.googleapis.com/maps/api/js?libraries=drawing,geometry,places&key=';

export async function openGoogleMap(el: HTMLElement, { key, options, moved }: MapSetup): Promise<BaseMap> {
  const maps = await libraryOf<Maps>('google.maps', script + encodeURIComponent(key));
  // Without a centre and a zoom Google draws nothing, and tells no pixels.
  const map = new maps.Map(el, { center: { lat: 0, lng: 0 }, zoom: 1, clickableIcons: false, ...options });
  const pane = document.createElement('div');
  pane.style.cssText = 'position: absolute; left: 0; top: 0';
  // The base class exists only once the library has loaded, so the hooks are put on an instance
  // instead of a subclass. Google calls `onAdd` and `draw` after `setMap(map)`, and `onRemove`
  // after `setMap(null)`.
  const overlay: OverlayView = Object.assign(new maps.OverlayView(), {
    onAdd: () => overlay.getPanes().overlayMouseTarget.append(pane),
    draw: moved,
    onRemove: () => pane.remove(),
  });
  overlay.setMap(map);
  // Whatever gets a listener through `maps.event` must be added here, since `destroy` clears
  // listeners source by source.
  const heard: object[] = [map];

  return {
    pane,
    // Without a projection every point falls on 0, 0. The `draw` that follows calls `moved`, and
    // then the positions can be asked for again.
    pixelOf: point => overlay.getProjection()?.fromLatLngToDivPixel(point) ?? { x: 0, y: 0 },
    pointAt: ({ x, y }) => (overlay.getProjection()?.fromDivPixelToLatLng(new maps.Point(x, y)) ?? map.getCenter()).toJSON(),
    getCenter: () => map.getCenter().toJSON(),
    getBounds: () => map.getBounds()?.toJSON(),
    setCenter: point => map.setCenter(point),
    resize: () => maps.event.trigger(map, 'resize'),

    fitBounds(bounds, { padding, maxZoom = Infinity, fitted } = {}) {
      map.fitBounds(bounds, padding);
      // The zoom that Google picks is settled only when the map is idle, so the limit is applied
      // there: a fit that ends at 20 with a `maxZoom` of 16 is set back to 16, and `fitted` runs
      // after that.
      maps.event.addListenerOnce(map, 'idle', () => {
        if (map.getZoom() > maxZoom) map.setZoom(maxZoom);
        fitted?.();
      });
    },

    addressAt: location =>
      new Promise(resolve => new maps.Geocoder().geocode({ location }, found => resolve(found?.[0]?.formatted_address))),

    searchPlaces(input, chosen) {
      // Unless told what is needed, Google fetches all that it knows of a place, and charges for it.
      const search = new maps.places.Autocomplete(input, { fields: ['name', 'geometry'] });
      heard.push(search);
      maps.event.addListener(search, 'place_changed', () => {
        // Enter without choosing a suggestion gives a place without geometry. `chosen` then gets
        // the name alone, which `Place` defines as an unknown place.
        const { name = input.value, geometry } = search.getPlace();
        chosen({ name, location: geometry?.location?.toJSON(), viewport: geometry?.viewport?.toJSON() });
      });
      input.addEventListener('keydown', event => {
        if (event.key === 'Enter') event.preventDefault(); // It takes a suggestion, and would also submit the form around the input.
      });
    },

    destroy() {
      overlay.setMap(null);
      for (const source of heard) maps.event.clearInstanceListeners(source);
    },
  };
}
