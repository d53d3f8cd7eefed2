import { closeByBack } from '../views';

const gap = 4;
const margin = 8;

/**
 * Shows an element under another one, or above it where there is more room, until `sink` is called or it leaves the document.
 * It lies in the top layer, so that no dialog or scrolling panel cuts it off. On a phone Back closes it, not the form around it.
 */
export function floatUnder(anchor: Element, element: HTMLElement, close: () => unknown) {
  element.popover = 'manual';
  if (!element.isConnected || isFloating(element)) return;
  element.showPopover();
  const floating = new AbortController();
  closeByBack(floating, close);
  // Frame by frame: scrolling, an error line above and the phone's keyboard all move the anchor, and only some of them say so.
  const follow = () => {
    if (!isFloating(element)) return floating.abort();
    position(anchor, element);
    requestAnimationFrame(follow);
  };
  follow();
}

export function sink(element: HTMLElement) {
  if (isFloating(element)) element.hidePopover();
}

const isFloating = (element: HTMLElement) => element.matches(':popover-open');

function position(anchor: Element, { style, offsetWidth, scrollHeight }: HTMLElement) {
  const { bottom, left, width } = anchor.getBoundingClientRect();
  const { top } = (anchor.closest('.veska-file-search, .veska-control') ?? anchor).getBoundingClientRect(); // Above a field it leaves the label in sight.
  const viewTop = visualViewport?.offsetTop ?? 0;
  const below = viewTop + (visualViewport?.height ?? innerHeight) - bottom - gap - margin;
  const above = top - viewTop - gap - margin;
  const isAbove = scrollHeight > below && above > below;
  style.setProperty('--anchor-width', `${width}px`);
  style.setProperty('--room', `${isAbove ? above : below}px`);
  style.top = `${isAbove ? top - gap : bottom + gap}px`;
  style.translate = isAbove ? '0 -100%' : '';
  style.left = `${Math.max(0, Math.min(left, innerWidth - offsetWidth - margin))}px`;
}
