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
  private hasTurned = false;

  constructor(private readonly pages: Pages) {}

  /** The area is another element in each view, so it is heard further up. */
  watch(el: HTMLElement, signal: AbortSignal) {
    el.addEventListener(
      'wheel',
      event => {
        const isOverPage = event.target instanceof Element && this.pages.area()?.contains(event.target) && !event.target.closest('dialog');
        if (isOverPage && !event.ctrlKey) this.onWheel(event);
      },
      { signal, passive: false },
    );
  }

  onWheel(event: Pick<WheelEvent, 'deltaY' | 'timeStamp' | 'preventDefault'>) {
    const area = this.pages.area();
    if (!area || !event.deltaY) return;
    const isNewFlick = event.timeStamp - this.lastEvent >= pause;
    this.lastEvent = event.timeStamp;
    if (isNewFlick) {
      const direction = event.deltaY < 0 ? 'prev' : 'next';
      this.hasTurned = !keepsPage(area, direction);
      if (this.hasTurned) this.pages.turn(direction);
    }
    if (this.hasTurned) event.preventDefault(); // The rest of the flick would scroll the new week down to its evening.
  }
}

/**
 * Whether the element, or one around it, keeps the page from being turned. One that scrolls is turned only downwards, at its end: whoever
 * goes up to the early morning stays in that week. What lies beyond an edge may be hidden for good.
 */
function keepsPage(el: Element, direction: Direction): boolean {
  const { scrollTop, scrollHeight, clientHeight, parentElement } = el;
  const rest = scrollHeight - clientHeight - (direction === 'next' ? scrollTop : 0);
  if (rest > 1 && /auto|scroll/.test(getComputedStyle(el).overflowY)) return true;
  return !!parentElement && keepsPage(parentElement, direction);
}
