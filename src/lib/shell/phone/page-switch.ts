import { device } from '../../../platform/device';
import { config } from '../../config';
import { Emitter } from '../../data';
import { isSignedIn } from '../../session';
import type { Part } from '../../views';
import type { TileType } from '../features';
import { forgetFocus } from '../screen-focus';
import { TileApplication } from '../tile-application';
import { setTitle } from '../title';

type Marks = { [name: string]: string | undefined };

const opposite: Marks = { left: 'right', right: 'left', up: 'down' };

/** Shows one tile at a time, two while one slides over the other. Raises "switch" before a tile starts, "ready" when it has drawn. */
export class PageSwitch extends Emitter implements Part {
  readonly el = Object.assign(document.createElement('div'), { className: 'veska-mobile-content-wrapper app' });
  current?: TileApplication;
  private leaving?: TileApplication;

  /** The bars carry the same marks as the page, for the style sheets. */
  constructor(private readonly bars: readonly HTMLElement[]) {
    super();
  }

  /** Nobody waits for an animation: a switch that is under way ends at once when the next one comes. */
  async switchTileApp(type: TileType, route: string, animation = 'fade') {
    this.endSlide();
    const last = this.current;
    const direction = /^(left|right|up)/.exec(animation)?.[0];
    // Two of the same tile would take each other's names and element ids.
    const slides = last && direction && last.slug !== type.slug;
    if (last && !slides) stopTileApp(last);

    const next = (this.current = this.enter(type));
    next.region.el.focus({ preventScroll: true });
    if (slides) void this.slide(last, next, direction, !animation.includes('-nofade'));
    else next.region.el.classList.add('fades-in');
    this.trigger('switch');
    setTitle();
    await next.start(route);
    if (next === this.current) this.trigger('ready');
  }

  /** Leaves nothing on screen. */
  clear() {
    this.endSlide();
    if (this.current) stopTileApp(this.current);
    this.current = undefined;
    forgetFocus();
  }

  attached() {}
  destroy() {
    this.clear();
  }

  private enter(type: TileType) {
    const element = Object.assign(document.createElement('main'), { className: 'veska-mobile-content', tabIndex: -1 });
    element.setAttribute('aria-labelledby', 'veskaTitle'); // Not every page has a heading of its own.
    element.classList.toggle('padding', config.contentHasPadding);
    this.el.append(element);
    const { model, platform } = device.isNative ? device.info : {};
    mark([element, ...this.frame], {
      tile: type.slug,
      authenticated: String(isSignedIn()),
      device: model?.replace(/\W/g, ''),
      platform: platform?.replace(/\W/g, ''),
    });
    return new TileApplication(type, { regionId: element, model: {} });
  }

  private async slide(last: TileApplication, next: TileApplication, direction: string, isDimmed: boolean) {
    const [leaving, entering] = [last.region.el, next.region.el];
    this.leaving = last;
    leaving.inert = true;
    mark([entering], { animation: direction });
    entering.getBoundingClientRect(); // Without a layout in between there would be nothing to move from.
    // From here on the style sheet moves what changes its place, and fades what is dimmed.
    mark([leaving, ...this.frame], { animateOut: last.slug });
    mark([entering, ...this.frame], { animateIn: next.slug });
    leaving.classList.toggle('dimmed', isDimmed);
    mark([entering], { animation: undefined });
    mark([leaving], { animation: opposite[direction] });
    await Promise.allSettled(entering.getAnimations().map(({ finished }) => finished));
    if (this.leaving === last) this.endSlide();
  }

  private endSlide() {
    if (!this.leaving) return;
    stopTileApp(this.leaving);
    this.leaving = undefined;
    mark([this.current!.region.el, ...this.frame], { animateIn: undefined, animateOut: undefined });
  }

  private get frame() {
    return [document.body, this.el, ...this.bars];
  }
}

function stopTileApp(tile: TileApplication) {
  tile.stop();
  tile.region.el.remove();
}

function mark(elements: readonly HTMLElement[], marks: Marks) {
  for (const { dataset } of elements) {
    for (const [name, value] of Object.entries(marks)) {
      if (value === undefined) delete dataset[name];
      else dataset[name] = value;
    }
  }
}
