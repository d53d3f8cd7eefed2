import pin from '@tabler/icons/filled/map-pin.svg?raw';
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing } from 'lit-html';
import type { Bounds, Point } from '../../platform/maps';
import { icon, View } from '../views';
import type { LiveMap } from './live-map';

/** A view that stands on a map: it is drawn again when the map moves, and leaves it when it is destroyed. */
export class Overlay<Options extends object = {}> extends View<Options & { map: LiveMap }> {
  constructor(options: Options & { map: LiveMap }) {
    super(options);
    this.listenTo(this.map, 'move', this.render).listenTo(this.map, 'destroy', this.destroy);
  }

  get map(): LiveMap {
    return this.options.map;
  }

  /** The style that puts an element at a point. */
  protected at(point: Point) {
    const { x, y } = this.map.base.pixelOf(point);
    return `left: ${x}px; top: ${y}px`;
  }
}

/** A pin. With a title it is a button that shows it. */
export class Marker extends Overlay<{ position?: Point; title?: string }> {
  override template() {
    const { position, title } = this.options;
    if (!position) return nothing;
    if (!title) return html`<span class="map-marker" role="img" aria-label="Position" style=${this.at(position)}>${icon(pin)}</span>`;
    const tell = () => this.map.showInfo(position, title, { className: 'above-marker' });
    return html`<button type="button" class="map-marker" aria-label=${title} style=${this.at(position)} @click=${tell}>${icon(pin)}</button>`;
  }
}

export interface InfoLook {
  className?: string;
  /** Shown only while a pointer rests on something: it has no close mark and catches no pointer. */
  isPassing?: boolean;
}

export class InfoWindow extends Overlay<{ position: Point; content: unknown } & InfoLook> {
  override template() {
    const { position, content, isPassing } = this.options;
    const close = html`<button type="button" class="round" aria-label="Close" @click=${this.destroy}>${icon(cross)}</button>`;
    return html`
      <div class="map-info ${isPassing ? 'passing' : ''}" role="status" style=${this.at(position)}>
        <div>${content}</div>${isPassing ? nothing : close}
      </div>`;
  }

  /** Moves the map until the window is in sight. One that only passes stays where it is: the map would slide away under the pointer. */
  override onShow() {
    if (!this.options.isPassing) this.map.reveal(this.el.firstElementChild!);
  }
}

/** A picture, such as a floor plan, stretched over a part of the world. */
export class ImageLayer extends Overlay<{ image: string; bounds: Bounds }> {
  override template() {
    const { north, east, south, west } = this.options.bounds;
    const from = this.map.base.pixelOf({ lat: north, lng: west });
    const to = this.map.base.pixelOf({ lat: south, lng: east });
    const place = `left: ${from.x}px; top: ${from.y}px; width: ${to.x - from.x}px; height: ${to.y - from.y}px`;
    return html`<img class="map-image" alt="" src=${this.options.image} style=${place}>`;
  }
}
