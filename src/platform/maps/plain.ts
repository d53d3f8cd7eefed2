/*
 * Draws a grid in place of a map service and keeps the view in `center` and `zoom`. Drags, keys,
 * buttons and outside calls all change it through `show`, which limits the zoom, renders, and then
 * calls `moved` so that the user can place things anew. Pixels count from the middle of the view,
 * and conversions use the Mercator functions at the current zoom. A fit requested while the
 * element has no width waits for the observer to report a size.
 */
import minus from '@tabler/icons/outline/minus.svg?raw';
import plus from '@tabler/icons/outline/plus.svg?raw';
import { html, nothing, render } from 'lit-html';
import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import type { BaseMap, Bounds, Fitting, MapSetup, Pixel, Point } from './base-map';
import { project, scaleAt, unproject, viewOf } from './mercator';
import './plain.css';

const zooms = { least: 1, most: 21 };
const gridStep = 48;
const keySteps: { [key: string]: Pixel } = {
  ArrowLeft: { x: -gridStep, y: 0 },
  ArrowRight: { x: gridStep, y: 0 },
  ArrowUp: { x: 0, y: -gridStep },
  ArrowDown: { x: 0, y: gridStep },
};

/** A ground without streets: squared paper that pans and zooms, with its pane in the middle. */
export class PlainMap implements BaseMap {
  readonly pane = document.createElement('div');
  private center: Point = { lat: 0, lng: 0 };
  private zoom: number;
  /** Asked for while the element was hidden, and so had no size to fit anything into. */
  private unfitted?: [Bounds, Fitting];
  private dragging?: AbortController;
  private readonly sizes = new ResizeObserver(() => this.resize());

  constructor(
    private readonly el: HTMLElement,
    private readonly setup: MapSetup,
  ) {
    this.zoom = setup.options.zoom ?? zooms.least;
    this.pane.className = 'plain-map-pane';
    this.sizes.observe(el);
    // This draws without `show`, because `moved` would reach a caller that does not have the map
    // yet.
    this.draw();
  }

  pixelOf(point: Point) {
    // At zoom 1 the world is 512 pixels wide, so with the centre at longitude 0 a point at
    // longitude 90 gets x = 384 - 256 = 128.
    const [there, middle] = [project(point, this.zoom), project(this.center, this.zoom)];
    return { x: there.x - middle.x, y: there.y - middle.y };
  }

  pointAt({ x, y }: Pixel) {
    const middle = project(this.center, this.zoom);
    return unproject({ x: middle.x + x, y: middle.y + y }, this.zoom);
  }

  getCenter() {
    return this.center;
  }

  getBounds() {
    // Half the size reaches from the middle to each edge. Longitudes are not wrapped, so a wide
    // view at a low zoom can pass 180.
    const [x, y] = [this.el.clientWidth / 2, this.el.clientHeight / 2];
    const [from, to] = [this.pointAt({ x: -x, y: -y }), this.pointAt({ x, y })];
    return { north: from.lat, west: from.lng, south: to.lat, east: to.lng };
  }

  setCenter(point: Point) {
    // A newer position replaces a waiting fit, which would otherwise move the map away at the next
    // resize.
    this.unfitted = undefined;
    this.show(point, this.zoom);
  }

  fitBounds(bounds: Bounds, { padding = 0, maxZoom = zooms.most, fitted }: Fitting = {}) {
    const { clientWidth: width, clientHeight: height } = this.el;
    // `fitted` is not kept with the waiting fit: it runs below in any case, and would run a second
    // time after the resize.
    this.unfitted = width ? undefined : [bounds, { padding, maxZoom }];
    const { center, zoom } = viewOf(bounds, width - 2 * padding, height - 2 * padding);
    // A single point gives an infinite zoom, so `maxZoom` decides there.
    this.show(center, Math.min(zoom, maxZoom));
    fitted?.();
  }

  resize() {
    if (this.unfitted) this.fitBounds(...this.unfitted);
  }

  destroy() {
    this.sizes.disconnect();
    this.dragging?.abort();
  }

  private get isDraggable() {
    return this.setup.options.draggable !== false;
  }
  private get isZoomable() {
    return this.setup.options.zoomControl !== false;
  }

  private show(center: Point, zoom: number) {
    this.center = center;
    this.zoom = Math.max(zooms.least, Math.min(zooms.most, zoom));
    this.draw();
    this.setup.moved();
  }

  private draw() {
    // The remainder ties the grid to the ground: at x = 256 the lines shift by -256 % 48 = -16
    // pixels.
    const { x, y } = project(this.center, this.zoom);
    const scale = scaleAt(this.center, this.zoom);
    const zoomButton = (label: string, sign: string, step: number) =>
      html`<button type="button" class="round" aria-label=${label} @click=${() => this.zoomBy(step)}>${unsafeHTML(sign)}</button>`;
    // The pane is passed as an element, so each render keeps the same node with all that stands on
    // it. `host` becomes `this` in the handlers that are passed unbound.
    render(
      html`
      <div class="plain-map ${this.isDraggable ? 'draggable' : ''}" role="group" aria-label="Map" tabindex=${this.isDraggable ? 0 : nothing}
        data-zoom=${this.zoom} style="--step: ${gridStep}px; --x: ${-x % gridStep}px; --y: ${-y % gridStep}px"
        @pointerdown=${this.startDragging} @keydown=${this.onKey}>${this.pane}</div>
      ${this.isZoomable ? html`<div class="plain-map-zoom">${zoomButton('Zoom in', plus, 1)}${zoomButton('Zoom out', minus, -1)}</div>` : nothing}
      ${this.setup.options.scaleControl ? html`<div class="plain-map-scale" style="width: ${scale.width}px">${scale.text}</div>` : nothing}`,
      this.el,
      { host: this },
    );
  }

  private zoomBy(step: number) {
    this.show(this.center, this.zoom + step);
  }

  /** The pointer is not captured: a click would then miss what stands on the map. */
  private startDragging(down: PointerEvent) {
    if (!this.isDraggable || down.button || !down.isPrimary) return;
    // Each move is measured from this start, not from the move before. A pointer 30 pixels further
    // right takes 30 from x, so the ground follows it.
    const from = project(this.center, this.zoom);
    this.dragging?.abort();
    const { signal } = (this.dragging = new AbortController());
    window.addEventListener(
      'pointermove',
      ({ clientX, clientY, isPrimary }) => {
        if (isPrimary) this.setCenter(unproject({ x: from.x + down.clientX - clientX, y: from.y + down.clientY - clientY }, this.zoom));
      },
      { signal },
    );
    // These listeners share the signal that they abort, so the end of a drag removes them together
    // with the move listener.
    for (const end of ['pointerup', 'pointercancel']) window.addEventListener(end, () => this.dragging?.abort(), { signal });
  }

  private onKey(event: KeyboardEvent) {
    // Keys pressed in something on the pane bubble up to here and are not meant for the map;
    // combinations with a modifier stay with the browser.
    if (event.target !== event.currentTarget || event.ctrlKey || event.metaKey || event.altKey) return;
    const step = keySteps[event.key];
    const zoomStep = this.isZoomable && { '+': 1, '=': 1, '-': -1 }[event.key];
    if (step) this.setCenter(this.pointAt(step));
    else if (zoomStep) this.zoomBy(zoomStep);
    else return;
    // Reached only for keys that were used, so that arrows do not also scroll the page while Tab
    // and others keep working.
    event.preventDefault();
  }
}
