/*
 * Draws an area as SVG over a map and lets its corners be moved, added and removed by pointer or
 * keyboard. The shape is kept as geographic points in `path`; each render turns them into pixels,
 * and each edit builds a new array and passes it to setPath, which renders again. An open outline
 * is a bare line with handles, while a finished one is a clickable polygon that has handles and
 * dividers only when it is editable.
 */
import { html, nothing, svg } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import type { Pixel, Point } from '../../platform/maps';
import { showMessage } from '../views';
import { middleOf } from './geometry';
import { Overlay } from './overlays';

export interface PolygonLook {
  fillColor?: string;
  fillOpacity?: number;
  strokeColor?: string;
  strokeOpacity?: number;
  strokeWeight?: number;
  /** Its vertices have handles. */
  editable?: boolean;
}

/**
 * The options are spread over these, so an option that is present but undefined still displaces
 * the value here.
 */
export const usualLook = {
  fillColor: '#F39C12',
  fillOpacity: 0.25,
  strokeColor: '#F39C12',
  strokeOpacity: 0.8,
  strokeWeight: 2,
  editable: false,
} satisfies PolygonLook;

/**
 * Unit steps on screen, where y grows downwards; onHandleKey scales them.
 */
const directions: { [key: string]: Pixel } = {
  ArrowLeft: { x: -1, y: 0 },
  ArrowRight: { x: 1, y: 0 },
  ArrowUp: { x: 0, y: -1 },
  ArrowDown: { x: 0, y: 1 },
};

/** A side that is shorter on screen has no room for a handle in its middle. */
const shortestDividedSide = 64;

/**
 * An area on a map. It says "click" (point, event), "mouseover" and "mouseout".
 * While `isOpen` it is still being drawn, and a press on its first vertex says "close".
 */
export class MapPolygon extends Overlay<PolygonLook & { path: readonly Point[]; name?: string; isOpen?: boolean }> {
  static override className = 'map-polygon';

  /**
   * Starts as the very array of the options. Edits replace it and never change it in place, or
   * isReshaped would miss them.
   */
  path = this.options.path;
  /** The vertex that the pointer holds, and how far it lies from the pointer. */
  private held?: Pixel & { at: number };

  /**
   * Compares the arrays by identity, so a corner that was moved away and back still counts as
   * reshaped.
   */
  get isReshaped() {
    return this.path !== this.options.path;
  }

  setOptions(changes: PolygonLook & { isOpen?: boolean }) {
    Object.assign(this.options, changes);
    this.render();
  }

  setPath(path: readonly Point[]) {
    this.path = path;
    this.render();
  }

  /**
   * Handles are keyed by index, so a dragged button stays the same element while its point
   * changes. Keyed by point, it would be replaced at each move and lose its pointer capture and
   * focus.
   */
  override template() {
    const { editable, isOpen } = this.options;
    const pixels = this.path.map(point => this.map.base.pixelOf(point));
    return html`
      <svg>${this.outline(pixels.map(({ x, y }) => `${x},${y}`).join(' '))}</svg>
      ${
        editable || isOpen
          ? repeat(
              this.path,
              (_, at) => at,
              (point, at) => this.handle(point, at),
            )
          : nothing
      }
      ${editable && !isOpen ? pixels.map((pixel, at) => this.divider(at, pixel, pixels[(at + 1) % pixels.length]!)) : nothing}`;
  }

  private outline(points: string) {
    const { name, isOpen, fillColor, fillOpacity, strokeColor, strokeOpacity, strokeWeight } = { ...usualLook, ...this.options };
    // The line has no button role, so LiveMap takes a click on it for one on the ground.
    if (isOpen) {
      return svg`<polyline points=${points}
        fill=${fillColor} fill-opacity=${fillOpacity} stroke=${strokeColor} stroke-width=${strokeWeight} />`;
    }
    const say = (what: string) => () => this.trigger(what);
    return svg`<polygon points=${points} role="button" tabindex="0" aria-label=${name || 'New area'}
      fill=${fillColor} fill-opacity=${fillOpacity} stroke=${strokeColor} stroke-opacity=${strokeOpacity} stroke-width=${strokeWeight}
      @click=${(event: MouseEvent) => this.trigger('click', this.map.pointUnder(event), event)} @keydown=${this.onKey}
      @pointerenter=${say('mouseover')} @pointerleave=${say('mouseout')} @focus=${say('mouseover')} @blur=${say('mouseout')} />`;
  }

  private handle(point: Point, at: number) {
    // With fewer than three corners there is no area to close, and the first handle is a plain
    // vertex.
    const closes = this.options.isOpen && at === 0 && this.path.length >= 3;
    // Google's map would take these for the start of a pan.
    return html`<button type="button" class="map-handle ${closes ? 'closes' : ''}" style=${this.at(point)}
      aria-label=${closes ? 'Close the outline' : `Vertex ${at + 1}`} aria-description="Arrow keys move it, Delete removes it"
      @pointerdown=${(event: PointerEvent) => this.grab(event, at)} @pointermove=${this.drag} @lostpointercapture=${this.release}
      @mousedown=${keepFromMap} @touchstart=${{ handleEvent: keepFromMap, passive: true }}
      @click=${() => closes && this.trigger('close')} @keydown=${(event: KeyboardEvent) => this.onHandleKey(event, at)}
      @contextmenu=${(event: Event) => this.removeVertex(event, at)}></button>`;
  }

  private divider(at: number, from: Pixel, to: Pixel) {
    // A side that runs 48 pixels across and 36 down is 60 long, which is under 64, so it gets no
    // divider.
    if (Math.hypot(to.x - from.x, to.y - from.y) < shortestDividedSide) return nothing;
    const middle = this.map.base.pointAt({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 });
    const divide = () => {
      // In a triangle the side after vertex 3 leads back to vertex 1, and its new vertex goes to
      // index 3, the end of the path.
      this.setPath(this.path.toSpliced(at + 1, 0, middle));
      this.focusVertex(at + 1);
    };
    return html`<button type="button" class="map-handle divides" style=${this.at(middle)} aria-label="Add a vertex after vertex ${at + 1}"
      @click=${divide}></button>`;
  }

  /**
   * An SVG polygon has no key handling of its own as a button has. A key press has no position
   * either, so the middle of the area stands for it.
   */
  private onKey(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    this.trigger('click', middleOf(this.path), event);
  }

  private onHandleKey(event: KeyboardEvent, at: number) {
    if (event.key === 'Delete' || event.key === 'Backspace') return this.removeVertex(event, at);
    const direction = directions[event.key];
    if (!direction) return;
    event.preventDefault();
    keepFromMap(event);
    const step = event.shiftKey ? 1 : 8;
    // From x = 100, ArrowLeft leads to 92, or to 99 with Shift.
    const { x, y } = this.map.base.pixelOf(this.path[at]!);
    this.setPath(this.path.with(at, this.map.base.pointAt({ x: x + direction.x * step, y: y + direction.y * step })));
  }

  private grab(event: PointerEvent, at: number) {
    keepFromMap(event);
    // A press with another button is left to the contextmenu handler, which removes the vertex.
    if (event.button) return;
    const handle = event.currentTarget as HTMLElement;
    const { x, y, width, height } = handle.getBoundingClientRect();
    handle.setPointerCapture(event.pointerId);
    // A handle is far larger than its dot, which must not jump under a finger that came down beside it.
    this.held = { at, x: x + width / 2 - event.clientX, y: y + height / 2 - event.clientY };
  }

  private drag({ clientX, clientY }: PointerEvent) {
    if (!this.held) return;
    const { at, x, y } = this.held;
    // If the handle's centre is at 120 and the press came at 126, the offset is -6, and a pointer
    // at 150 puts the vertex at 144.
    this.setPath(this.path.with(at, this.map.pointUnder({ clientX: clientX + x, clientY: clientY + y })));
  }

  private release() {
    this.held = undefined;
  }

  private removeVertex(event: Event, at: number) {
    event.preventDefault();
    this.release(); // A long press asks for this while the finger still holds the handle.
    // An open outline may lose all its corners; the focus then goes back to the map.
    if (!this.options.isOpen && this.path.length < 4) return showMessage('error', 'A Polygon must have at least 3 vertices');
    this.setPath(this.path.toSpliced(at, 1));
    if (this.path.length) this.focusVertex(Math.min(at, this.path.length - 1));
    else this.map.focus();
  }

  /**
   * Dividers share the class but come after the vertex handles in the template, so a vertex and
   * its handle have the same index.
   */
  private focusVertex(at: number) {
    this.el.querySelectorAll<HTMLElement>('.map-handle')[at]?.focus({ preventScroll: true });
  }
}

/**
 * This stops bubbling only. LiveMap listens for pointerdown in the capture phase and has noted the
 * press by then.
 */
const keepFromMap = (event: Event) => event.stopPropagation();
