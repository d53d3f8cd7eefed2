type Direction = 'prev' | 'next';

interface Pages {
  area(): HTMLElement | undefined;
  turn(direction: Direction): void;
}

/** One flick of a wheel is many events, each sooner than this after the last. */
const pause = 300;

/** Turns the pages of a calendar by the wheel: one with each flick that finds nothing to scroll. */
export class WheelPaging {
  private lastEvent = -Infinity;

  constructor(private readonly pages: Pages) {}

  /** The area is another element in each view, so it is heard further up. */
  watch(el: HTMLElement, signal: AbortSignal) {
    el.addEventListener(
      'wheel',
      event => {
        const isOverPage = event.target instanceof Element && this.pages.area()?.contains(event.target) && !event.target.closest('dialog');
        if (isOverPage && !event.ctrlKey) this.onWheel(event);
      },
      { signal, passive: true },
    );
  }

  onWheel({ deltaY, timeStamp }: Pick<WheelEvent, 'deltaY' | 'timeStamp'>) {
    const area = this.pages.area();
    if (!area || !deltaY) return;
    const isSameFlick = timeStamp - this.lastEvent < pause;
    this.lastEvent = timeStamp;
    const direction = deltaY < 0 ? 'prev' : 'next';
    if (!isSameFlick && !canScroll(area, direction)) this.pages.turn(direction);
  }
}

/** Whether the element, or one around it, has more to show that way. What lies beyond its edge may be hidden for good. */
function canScroll(el: Element, direction: Direction): boolean {
  const { scrollTop, scrollHeight, clientHeight, parentElement } = el;
  const rest = direction === 'prev' ? scrollTop : scrollHeight - clientHeight - scrollTop;
  if (rest > 1 && /auto|scroll/.test(getComputedStyle(el).overflowY)) return true;
  return !!parentElement && canScroll(parentElement, direction);
}
