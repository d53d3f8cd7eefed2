import type { Bounds, Pixel, Point } from './base-map';

const equator = 40_075_016.686;
/** Beyond this the poles would be infinitely far away. */
const highestLatitude = 85.0511;
const radians = Math.PI / 180;

/** The world is a square of 256 pixels at zoom 0, twice as wide with each step: the scale of street maps on the web. */
const worldWidth = (zoom: number) => 256 * 2 ** zoom;

export function project({ lat, lng }: Point, zoom: number): Pixel {
  const latitude = Math.max(-highestLatitude, Math.min(highestLatitude, lat));
  const north = Math.asinh(Math.tan(latitude * radians)) / Math.PI;
  return { x: ((lng + 180) / 360) * worldWidth(zoom), y: ((1 - north) / 2) * worldWidth(zoom) };
}

export function unproject({ x, y }: Pixel, zoom: number): Point {
  const north = 1 - (2 * y) / worldWidth(zoom);
  return { lat: Math.atan(Math.sinh(north * Math.PI)) / radians, lng: (x / worldWidth(zoom)) * 360 - 180 };
}

/** The closest whole zoom at which the bounds fit into so many pixels. A single point fits at any. */
export function viewOf(bounds: Bounds, width: number, height: number) {
  const from = project({ lat: bounds.north, lng: bounds.west }, 0);
  const to = project({ lat: bounds.south, lng: bounds.east }, 0);
  const scale = Math.min(Math.max(1, width) / Math.abs(to.x - from.x), Math.max(1, height) / Math.abs(to.y - from.y));
  // Bounds that were read from this very view must not lose a step to rounding.
  return { center: unproject({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 }, 0), zoom: Math.floor(Math.log2(scale) + 1e-6) };
}

/** A round distance that is at most 100 pixels long. */
export function scaleAt({ lat }: Point, zoom: number) {
  const metresPerPixel = (equator * Math.cos(lat * radians)) / worldWidth(zoom);
  const most = 100 * metresPerPixel;
  const power = 10 ** Math.floor(Math.log10(most));
  const metres = power * ([5, 2].find(step => step * power <= most) ?? 1);
  return { width: metres / metresPerPixel, text: metres < 1000 ? `${metres} m` : `${metres / 1000} km` };
}
