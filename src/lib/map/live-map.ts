import { openBaseMap, type BaseMap, type Fitting, type MapOptions, type Place, type Point } from '../../platform/maps';
import { config } from '../config';
import { Emitter } from '../data';
import { Widget, type AnyView } from '../views';
import { boundsOf } from './geometry';
import './map.css';
import { InfoWindow, Marker, type InfoLook } from './overlays';

/** A pointer that travelled farther between press and release has dragged the map. */
const clickSlack = 5;
const revealMargin = 8;

/** The element of a map, for a template to place. `shown` runs once its ground has loaded. */
export function mapWidget({ id, key, options }: { id: string; key?: string; options: MapOptions }, shown: (map: LiveMap) => void) {
  const widget = new Widget(undefined, async el => {
    let map: LiveMap | undefined;
    const base = await openBaseMap(el, { key: key || config.googleMapsApiKey, options, moved: () => map?.trigger('move') });
    shown((map = new LiveMap(el, base)));
    return map;
  });
  Object.assign(widget.el, { id, className: 'veska-map' });
  return widget;
}

/** A map on screen. It says "move", and "click" with the point when its ground is clicked or Enter is pressed on it. */
export class LiveMap extends Emitter {
  infoWindow?: InfoWindow;
  /** Whether it has been told what to show. */
  isPlaced = false;
  private pressed?: PointerEvent;

  constructor(
    readonly el: HTMLElement,
    readonly base: BaseMap,
  ) {
    super();
    el.addEventListener(
      'pointerdown',
      event => {
        this.pressed = event;
      },
      { capture: true },
    );
    el.addEventListener('click', event => this.onClick(event), { capture: true });
    el.addEventListener('keydown', event => {
      if (event.key !== 'Enter' || !isGround(event.target)) return;
      event.preventDefault(); // It would press the button that has the focus once the outline is closed.
      this.trigger('click', base.getCenter());
    });
  }

  add<Shown extends AnyView>(overlay: Shown) {
    this.base.pane.append(overlay.render().el);
    overlay.attached();
    return overlay;
  }

  addMarker(position?: Point, title?: string) {
    return this.add(new Marker({ map: this, position, title }));
  }

  /** Opens an info window in place of the one before. The content is text, a template or an element. */
  showInfo(position: Point, content: unknown, look?: InfoLook) {
    this.closeInfo();
    this.infoWindow = this.add(new InfoWindow({ map: this, position, content, ...look }));
  }

  closeInfo() {
    this.infoWindow?.destroy();
    this.infoWindow = undefined;
  }

  setCenter(point: Point) {
    this.isPlaced = true;
    this.base.setCenter(point);
  }

  /** Shows an area: bounds, or a list of points. Anything else changes nothing. */
  fitBounds(area: unknown, fitting?: Fitting) {
    const bounds = boundsOf(area);
    if (!bounds) return;
    this.isPlaced = true;
    this.base.fitBounds(bounds, fitting);
  }

  getBounds() {
    return this.base.getBounds();
  }

  /** The street address; nothing without a map service. */
  async addressAt(point: Point) {
    return this.base.addressAt?.(point);
  }

  /** Suggests places under the input. Without a map service it stays an ordinary input. */
  searchPlaces(input: HTMLInputElement, chosen: (place: Place) => void) {
    this.base.searchPlaces?.(input, chosen);
  }

  pointUnder({ clientX, clientY }: { clientX: number; clientY: number }) {
    const { left, top } = this.base.pane.getBoundingClientRect();
    return this.base.pointAt({ x: clientX - left, y: clientY - top });
  }

  /** Pans just so far that no edge cuts the element off. */
  reveal(shown: Element) {
    const [box, frame] = [shown.getBoundingClientRect(), this.el.getBoundingClientRect()];
    const beyond = (before: number, after: number) => Math.min(0, before - revealMargin) || Math.max(0, after + revealMargin);
    const [x, y] = [beyond(box.left - frame.left, box.right - frame.right), beyond(box.top - frame.top, box.bottom - frame.bottom)];
    if (x || y) this.setCenter(this.pointUnder({ clientX: frame.left + frame.width / 2 + x, clientY: frame.top + frame.height / 2 + y }));
  }

  focus() {
    this.el.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
  }

  destroy() {
    this.trigger('destroy').off();
    this.base.destroy();
  }

  private onClick(event: MouseEvent) {
    const { clientX, clientY } = this.pressed ?? event;
    const endsDrag = event.detail > 0 && Math.hypot(event.clientX - clientX, event.clientY - clientY) > clickSlack;
    if (endsDrag) event.stopPropagation();
    else if (isGround(event.target)) this.trigger('click', this.pointUnder(event));
  }
}

const controls = 'button, a, [role=button], [role^=menu], .map-info';
const isGround = (target: EventTarget | null) => target instanceof Element && !target.closest(controls);
