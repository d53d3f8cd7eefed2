import type { Point } from '../../platform/maps';
import { Emitter } from '../data';
import type { LiveMap } from './live-map';
import { MapPolygon, usualLook, type PolygonLook } from './map-polygon';

export interface DrawingOptions {
  /** "polygon" while a drawing is under way. */
  drawingMode?: 'polygon' | null;
  /** A button on the map itself that starts and stops drawing. */
  drawingControl?: boolean;
  polygonOptions?: PolygonLook;
}

/** What a map view and its control both know of the drawing. */
export interface DrawingValues {
  /** The polygon that completes next is discarded. */
  cancelled: 0 | 1;
  /** A drawn polygon waits for its confirmation. */
  completedPolygon: 0 | 1;
  state: 'init' | 'drawing';
}

export const noDrawing = (): DrawingValues => ({ cancelled: 0, completedPolygon: 0, state: 'init' });

/** Makes a polygon of clicks on a map. It says "polygoncomplete" with it, and "change" when drawing starts or stops. */
export class DrawingManager extends Emitter {
  readonly polygonOptions: PolygonLook;
  private sketch?: MapPolygon;

  constructor(
    private readonly map: LiveMap,
    { drawingMode = null, polygonOptions }: DrawingOptions = {},
  ) {
    super();
    this.polygonOptions = { ...usualLook, ...polygonOptions };
    this.listenTo(map, 'click', this.addVertex);
    this.setDrawingMode(drawingMode);
  }

  get isDrawing() {
    return !!this.sketch;
  }

  /** An outline that was not closed is dropped. */
  setDrawingMode(mode: 'polygon' | null) {
    if (this.sketch) this.stopListening(this.sketch);
    this.sketch?.destroy();
    this.sketch = mode ? this.map.add(new MapPolygon({ ...this.polygonOptions, map: this.map, path: [], isOpen: true })) : undefined;
    if (this.sketch) this.listenTo(this.sketch, 'close', this.complete);
    this.trigger('change');
  }

  private addVertex(point: Point) {
    const last = this.sketch?.path.at(-1);
    if (last?.lat === point.lat && last.lng === point.lng) return this.complete(); // Enter twice on one spot.
    this.sketch?.setPath([...this.sketch.path, point]);
  }

  private complete() {
    const polygon = this.sketch;
    if (!polygon || polygon.path.length < 3) return;
    this.stopListening(polygon);
    this.sketch = undefined;
    polygon.setOptions({ isOpen: false });
    this.trigger('polygoncomplete', polygon).trigger('change');
  }
}
