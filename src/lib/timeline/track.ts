import earlier from '@tabler/icons/outline/chevron-left.svg?raw';
import later from '@tabler/icons/outline/chevron-right.svg?raw';
import cross from '@tabler/icons/outline/x.svg?raw';
import zoomIn from '@tabler/icons/outline/zoom-in.svg?raw';
import zoomOut from '@tabler/icons/outline/zoom-out.svg?raw';
import { html, nothing } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { styleMap } from 'lit-html/directives/style-map.js';
import { formatDate } from '../dates';
import { busy, handingFocusOn, icon, View } from '../views';
import type { Item } from './items';
import { lanesOf, marksOf, spanAround, stepOf, zoomed, type Span } from './scale';
import './timeline.css';

/** Of every item, in pixels. */
const itemWidth = 208;
/** A press that strays less than this, in pixels, moves nothing. */
const slack = 4;

interface Options {
  items(): readonly Item[];
  /** Each settles when the items are as they will stay. */
  move(item: Item, to: number): Promise<unknown>;
  remove(item: Item): Promise<unknown>;
}

/** Items along an axis of time that can be pushed and zoomed. Editable ones are moved by dragging, or by the arrow keys and Enter. */
export class Track extends View<Options> {
  static override className = 'timeline-track';

  private span = spanAround([], 0);
  private width = 0;
  /** Where items are shown while they are moved, and until that is saved. */
  private readonly drafts = new Map<Item, number>();
  private readonly saving = new Set<Item>();
  private readonly sizes = new ResizeObserver(() => this.measure());

  override onShow() {
    this.sizes.observe(this.el);
    this.measure();
  }

  override onDestroy() {
    this.sizes.disconnect();
  }

  protected override draw() {
    handingFocusOn(this.el, () => super.draw());
  }

  override template() {
    const { span } = this;
    const items = this.options.items().toReversed();
    // From the right: what is still to come stands in the upper lanes, which are in view.
    const lefts = this.options.items().map(item => -this.leftOf(item, item.start));
    const lanes = lanesOf(lefts, itemWidth + 4).toReversed();
    const tool = (name: string, picture: string, next: Span) =>
      html`<button type="button" class="round" aria-label=${name} title=${name} @click=${() => this.look(next)}>${icon(picture)}</button>`;
    return html`
      <div class="timeline-tools">
        <output class="quiet">${formatDate(new Date(span.from))} to ${formatDate(new Date(span.from + span.length))}</output>
        <span>
          ${tool('Earlier', earlier, { ...span, from: span.from - span.length / 3 })}
          ${tool('Later', later, { ...span, from: span.from + span.length / 3 })}
          ${tool('Zoom out', zoomOut, zoomed(span, 2))}
          ${tool('Zoom in', zoomIn, zoomed(span, 0.5))}
        </span>
      </div>
      <div class="timeline-frame">
        <div class="timeline-stage" style="--lanes: ${Math.max(1, ...lanes) + 1}; --item-width: ${itemWidth}px" @pointerdown=${this.push} @wheel=${this.wheel}>
          <div aria-hidden="true">
            ${this.xOf(Date.now()) > 0 ? html`<i class="timeline-past" style="width: ${this.xOf(Date.now())}px"></i>` : nothing}
            ${marksOf(span, this.width).map(({ time, text }) => html`<div class="timeline-mark" style="left: ${this.xOf(time)}px"><span>${text}</span></div>`)}
          </div>
          <ol>${repeat(
            items,
            ({ id }) => id,
            (item, index) => this.item(item, lanes[index]!),
          )}</ol>
        </div>
      </div>`;
  }

  private item(item: Item, lane: number) {
    const time = this.drafts.get(item) ?? item.start;
    const { content, description } = item;
    const text = html`
      <b>${content}</b> <time>${formatDate(new Date(time), 'DD-MM-YYYY HH:mm')}</time>
      ${description ? html`<span class="description">${description}</span>` : nothing}`;
    return html`
      <li class="${item.sending ? 'timeline-point' : 'timeline-box'} ${item.className} ${this.drafts.has(item) ? 'moving' : ''}"
        style=${styleMap({ left: `${this.leftOf(item, time)}px`, '--lane': lane })} data-id=${item.id} @keyup=${() => this.reveal(item)}>
        ${item.editable ? this.handle(item, text) : html`<div tabindex=${description ? 0 : -1}>${text}</div>`}
        ${item.editable ? this.deleteButton(item) : nothing}
      </li>`;
  }

  private handle(item: Item, text: unknown) {
    return html`
      <button type="button" class="timeline-handle" aria-live="polite" aria-description="Drag it, or move it with the arrow keys and save with Enter"
        @pointerdown=${(event: PointerEvent) => this.drag(item, event)} @keydown=${(event: KeyboardEvent) => this.press(item, event)}
        @blur=${() => this.draft(item)}>${text}</button>`;
  }

  private deleteButton(item: Item) {
    return html`
      <button type="button" class="round" aria-label="Delete ${item.content}" title="Delete"
        @click=${(event: Event) => busy(event, () => this.options.remove(item))}>${icon(cross)}</button>`;
  }

  private xOf(time: number) {
    return ((time - this.span.from) / this.span.length) * this.width;
  }

  /** An entry is centred on its time, and a sending begins there. */
  private leftOf({ sending }: Item, time: number) {
    return this.xOf(time) - (sending ? 0 : itemWidth / 2);
  }

  private measure() {
    const isFirst = !this.width;
    this.width = this.el.clientWidth;
    const times = this.options.items().map(({ start }) => start);
    if (isFirst) this.span = spanAround(times, Math.min(itemWidth / this.width, 0.5));
    this.render();
  }

  private look(span: Span) {
    this.span = span;
    this.render();
  }

  /** Brings an item that is not wholly in view into the middle. */
  private reveal(item: Item) {
    const { from, length } = this.span;
    const middle = (this.width - itemWidth) / 2;
    const off = this.leftOf(item, this.drafts.get(item) ?? item.start) - middle;
    if (Math.abs(off) > middle) this.look({ from: from + (off / this.width) * length, length });
  }

  private push(event: PointerEvent) {
    if ((event.target as Element).closest('button')) return;
    const { span } = this;
    void this.follow(event, by => this.look({ ...span, from: span.from - by }));
  }

  /** Only with the control key, which a pinch on a touchpad sets too: the wheel alone scrolls the page. */
  private wheel(event: WheelEvent) {
    if (!event.ctrlKey) return;
    event.preventDefault();
    const around = (event.clientX - this.el.getBoundingClientRect().left) / this.width;
    this.look(zoomed(this.span, Math.exp(event.deltaY / 300), around));
  }

  private async drag(item: Item, event: PointerEvent) {
    const { nudge } = stepOf(this.span, this.width);
    const isDropped = await this.follow(event, by => this.draft(item, item.start + Math.round(by / nudge) * nudge));
    if (isDropped) await this.save(item);
    else this.draft(item);
  }

  private press(item: Item, event: KeyboardEvent) {
    const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (event.key === 'Enter') void this.save(item);
    if (event.key === 'Escape') this.draft(item);
    if (!direction) return;
    event.preventDefault();
    this.draft(item, (this.drafts.get(item) ?? item.start) + direction * stepOf(this.span, this.width).nudge);
    this.reveal(item);
  }

  /** Without a time the item goes back to its own. */
  private draft(item: Item, time?: number) {
    if (this.saving.has(item)) return;
    if (time === undefined) this.drafts.delete(item);
    else this.drafts.set(item, time);
    this.redraw();
  }

  private async save(item: Item) {
    const to = this.drafts.get(item) ?? item.start;
    if (this.saving.has(item)) return;
    this.saving.add(item);
    if (to !== item.start) await busy(undefined, () => this.options.move(item, to));
    this.saving.delete(item);
    this.draft(item);
    // Its new lane may be out of view.
    this.el.querySelector(':focus')?.scrollIntoView({ block: 'nearest' });
  }

  /** Reports by how much time a pressed pointer has moved. Resolves when it is let go, with false if the browser took it away. */
  private follow({ currentTarget, pointerId, clientX, button }: PointerEvent, moved: (by: number) => void) {
    if (button !== 0) return Promise.resolve(false);
    const target = currentTarget as HTMLElement;
    const ending = new AbortController();
    const { signal } = ending;
    target.setPointerCapture(pointerId);
    const onMove = ({ clientX: x }: PointerEvent) =>
      moved(Math.abs(x - clientX) < slack ? 0 : ((x - clientX) / this.width) * this.span.length);
    target.addEventListener('pointermove', onMove, { signal });
    return new Promise<boolean>(resolve => {
      target.addEventListener('pointerup', () => resolve(true), { signal });
      target.addEventListener('pointercancel', () => resolve(false), { signal });
    }).finally(() => ending.abort());
  }
}
