type Direction = 'prev' | 'next';
type Area = Pick<HTMLElement, 'scrollTop' | 'scrollHeight' | 'clientHeight'>;

interface Pages<A> {
  area(): A | undefined;
  /** Whether a person can scroll it at all: what lies beyond its edge may be hidden for good. */
  scrolls(area: A): boolean;
  turn(direction: Direction): void;
}

/** One flick of a wheel is many events. */
const pause = 300;

/** Turns the pages of a calendar by the wheel. A page that scrolls is turned only once it has been read to its end. */
export class WheelPaging<A extends Area = HTMLElement> {
  private lastTurn = -Infinity;
  /** Which way the wheel went when the wait for the bottom began. */
  private waiting?: Direction;

  constructor(private readonly pages: Pages<A>) {}

  /** The area is another element in each view, so both are heard further up. */
  watch(this: WheelPaging, el: HTMLElement, signal: AbortSignal) {
    el.addEventListener(
      'wheel',
      event => {
        const isOverPage = event.target instanceof Element && this.pages.area()?.contains(event.target) && !event.target.closest('dialog');
        if (isOverPage && !event.ctrlKey) this.onWheel(event);
      },
      { signal, passive: true },
    );
    el.addEventListener('scroll', () => this.onScroll(), { signal, capture: true });
  }

  onWheel({ deltaY, timeStamp }: Pick<WheelEvent, 'deltaY' | 'timeStamp'>) {
    const area = this.pages.area();
    if (!area || !deltaY || timeStamp - this.lastTurn < pause) return;
    this.lastTurn = timeStamp;
    const direction = deltaY < 0 ? 'prev' : 'next';
    if (area.scrollHeight <= area.clientHeight + 1 || !this.pages.scrolls(area)) return this.pages.turn(direction);
    this.waiting ??= direction;
    if (direction === 'next') this.onScroll(); // At the bottom already, nothing would scroll any more.
  }

  onScroll() {
    const { waiting } = this;
    const area = this.pages.area();
    if (!waiting || !area || area.scrollTop + area.clientHeight < area.scrollHeight - 1) return;
    this.stopWaiting();
    if (waiting !== 'next') return;
    this.pages.turn('next');
    area.scrollTop = 0;
  }

  stopWaiting() {
    this.waiting = undefined;
  }
}
