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

/** In pixels; a pointer that comes this close presses the corner itself. */
const sameSpot = 8;

/** Makes a polygon of clicks on a map. It says "polygoncomplete" with it, and "change" when drawing starts, goes on or stops. */
export class DrawingManager extends Emitter {
  readonly polygonOptions: PolygonLook;
  /** How many the drawing has, or had when it was closed. */
  corners = 0;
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
    this.corners = 0;
    if (this.sketch) this.listenTo(this.sketch, 'close', this.complete);
    this.trigger('change');
  }

  private addVertex(point: Point) {
    const path = this.sketch?.path ?? [];
    // Enter on the first corner or twice on one spot. The arrow keys lead back to a corner only roughly.
    if ([path[0], path.at(-1)].some(corner => corner && this.isNear(corner, point))) return this.complete();
    if (!this.sketch) return;
    this.sketch.setPath([...path, point]);
    this.corners = path.length + 1;
    this.trigger('change');
  }

  private isNear(corner: Point, point: Point) {
    const [from, to] = [corner, point].map(each => this.map.base.pixelOf(each));
    return Math.hypot(to!.x - from!.x, to!.y - from!.y) < sameSpot;
  }

  private complete() {
    const polygon = this.sketch;
    if (!polygon || polygon.path.length < 3) return;
    this.stopListening(polygon);
    this.sketch = undefined;
    polygon.setOptions({ isOpen: false });
    this.trigger('polygoncomplete', polygon); // Whoever hears it may end the drawing mode, which forgets the corners.
    this.corners = polygon.isDestroyed ? 0 : polygon.path.length;
    this.trigger('change');
  }
}
