/** Decimal degrees. */
export interface Point {
  lat: number;
  lng: number;
}
export interface Bounds {
  north: number;
  east: number;
  south: number;
  west: number;
}
export interface Pixel {
  x: number;
  y: number;
}
/** Without a location when what was typed is no place that the service knows. */
export interface Place {
  name: string;
  location?: Point;
  viewport?: Bounds;
}

/** By Google's names. Those not listed mean something only there. */
export interface MapOptions {
  zoom?: number;
  draggable?: boolean;
  zoomControl?: boolean;
  scaleControl?: boolean;
  [name: string]: unknown;
}

export interface MapSetup {
  key: string;
  options: MapOptions;
  /** Where things lie on the pane has changed. */
  moved(): void;
}

export interface Fitting {
  padding?: number;
  maxZoom?: number;
  /** Runs when the area is in view. Google's map gets there a moment later. */
  fitted?(): void;
}

/** The ground of a map. It pans, zooms and knows where a point lies; all that stands on it is drawn by its user. */
export interface BaseMap {
  /** An element without a size, whose corner is pixel 0, 0. */
  readonly pane: HTMLElement;
  pixelOf(point: Point): Pixel;
  pointAt(pixel: Pixel): Point;
  getCenter(): Point;
  /** What is in view. */
  getBounds(): Bounds | undefined;
  setCenter(point: Point): void;
  fitBounds(bounds: Bounds, fitting?: Fitting): void;
  /** Takes the present size of its element. */
  resize(): void;
  destroy(): void;
  /** These two need a map service. */
  addressAt?(point: Point): Promise<string | undefined>;
  searchPlaces?(input: HTMLInputElement, chosen: (place: Place) => void): void;
}
