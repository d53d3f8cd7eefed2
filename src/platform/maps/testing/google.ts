/*
 * Plays the global `google.maps` for a test: a map class, an overlay base class and a projection
 * that share one `state` of centre and zoom. The code under test builds its map and overlays, and
 * the test then calls `rest`, which attaches the pane, runs `onAdd` and `draw` of the overlays and
 * fires `idle`. `choose` stores the place before it fires `place_changed`, so a listener can read
 * it at once. Listeners hang on one event target, whatever object they were added to.
 */
import { onTestFinished, vi } from 'vitest';
import type { Bounds, Pixel, Point } from '../base-map';
import { project, unproject, viewOf } from '../mercator';

interface Overlay {
  onAdd(): void;
  draw(): void;
}

/**
 * Wraps a point so that it has to be read through `toJSON()`; `getCenter().lat` is undefined here.
 */
const plain = <Value>(value: Value) => ({ toJSON: () => value });

/** Google's script, for one map. As there, nothing is drawn and no pixel is known before the map has come to `rest`. */
export function standInForGoogle() {
  const events = new EventTarget();
  const pane = Object.assign(document.createElement('div'), { style: 'position: absolute; left: 50%; top: 50%' });
  const state = { center: { lat: 0, lng: 0 }, zoom: 0, place: {} };
  const overlays: Overlay[] = [];

  class Map {
    constructor(
      private readonly el: HTMLElement,
      options: object,
    ) {
      Object.assign(state, options);
    }
    getCenter() {
      return plain(state.center);
    }
    getZoom() {
      return state.zoom;
    }
    setCenter(center: Point) {
      state.center = center;
    }
    setZoom(zoom: number) {
      state.zoom = zoom;
    }

    /**
     * Padding comes off both sides: an element 400 wide with a padding of 50 leaves 300 for the
     * bounds. The zoom stops at 22, however small the bounds are.
     */
    fitBounds(bounds: Bounds, padding = 0) {
      const { center, zoom } = viewOf(bounds, this.el.clientWidth - 2 * padding, this.el.clientHeight - 2 * padding);
      Object.assign(state, { center, zoom: Math.min(zoom, 22) });
    }
  }

  const middle = () => project(state.center, state.zoom);
  // Pixels are counted from the map's centre, which is (0, 0) and falls on the pane's corner in
  // the middle of the map.
  const projection = {
    fromLatLngToDivPixel: (point: Point) => ({
      x: project(point, state.zoom).x - middle().x,
      y: project(point, state.zoom).y - middle().y,
    }),
    fromDivPixelToLatLng: ({ x, y }: Pixel) => plain(unproject({ x: x + middle().x, y: y + middle().y }, state.zoom)),
  };

  const maps = {
    Map,
    OverlayView: class {
      setMap(this: Overlay, map: Map | null) {
        if (map) overlays.push(this);
      }
      getPanes() {
        return { overlayMouseTarget: pane };
      }
      /**
       * Undefined until `rest` has put the pane into an element of the page, so code that asks too
       * early has to cope.
       */
      getProjection() {
        return pane.isConnected ? projection : undefined;
      }
    },
    Point: class {
      constructor(
        readonly x: number,
        readonly y: number,
      ) {}
    },
    places: {
      Autocomplete: class {
        getPlace() {
          return state.place;
        }
      },
    },
    event: {
      addListener: (_: object, name: string, hear: () => void) => events.addEventListener(name, hear),
      addListenerOnce: (_: object, name: string, hear: () => void) => events.addEventListener(name, hear, { once: true }),
      trigger() {},
      clearInstanceListeners() {},
    },
  };
  vi.stubGlobal('google', { maps });
  onTestFinished(() => void vi.unstubAllGlobals());

  return {
    state,
    rest(el: HTMLElement) {
      el.append(pane);
      for (const overlay of overlays) {
        overlay.onAdd();
        overlay.draw();
      }
      events.dispatchEvent(new Event('idle'));
    },
    choose(place: object) {
      state.place = place;
      events.dispatchEvent(new Event('place_changed'));
    },
  };
}
