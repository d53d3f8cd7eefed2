/** What a finger or a mouse may be on its way to. */
const pressable =
  'a[href], button, input, select, textarea, summary, label:has(input), [role=button], [tabindex="0"], [contenteditable=true]';
const edge = 4;
const narrowest = 180;

type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

/** What moves things on a page, besides changes of its elements. */
const movements = ['scroll', 'resize', 'load', 'transitionend', 'animationend'];

/** Keeps a floating element where it covers nothing to press, also when another screen comes under it, until it leaves the page. */
export function keepClear(element: HTMLElement) {
  const watching = new AbortController();
  let hasMoved = true;
  const note = () => {
    hasMoved = true;
  };
  const changes = new MutationObserver(note);
  changes.observe(document.body, { subtree: true, childList: true, attributes: true, characterData: true });
  for (const movement of movements) window.addEventListener(movement, note, { capture: true, signal: watching.signal });
  const look = () => {
    if (!element.isConnected) {
      clearInterval(timer);
      changes.disconnect();
      return watching.abort();
    }
    if (!hasMoved) return;
    if (!isClear(element)) standClear(element);
    changes.takeRecords(); // Its own.
    hasMoved = false;
  };
  const timer = setInterval(look, 250);
  look();
}

/** As high as it can stand: mostly between the buttons of the title bar. */
function standClear(element: HTMLElement) {
  for (let top = edge; top < innerHeight / 2; top += 2 * edge) {
    place(element, top);
    const { top: start, bottom } = element.getBoundingClientRect();
    const gap = widestGap(boxesIn(element, { left: 0, right: innerWidth, top: start, bottom }));
    if (gap.right - gap.left < narrowest) continue;
    place(element, top, gap);
    if (isClear(element)) return;
  }
  place(element, edge);
}

const isClear = (element: HTMLElement) => !boxesIn(element, element.getBoundingClientRect()).length;

function place(element: HTMLElement, top: number, { left, right } = { left: edge, right: innerWidth - edge }) {
  const { style } = element;
  Object.assign(style, { top: `${top}px`, maxWidth: `min(36rem, ${right - left}px)` });
  style.left = `${(left + right - element.offsetWidth) / 2}px`;
}

/** What can be pressed within an area, also under the element. */
function boxesIn(element: HTMLElement, area: Box): Box[] {
  element.style.pointerEvents = 'none'; // Or the element would be found in place of what lies under it.
  const boxes = [...element.parentElement!.querySelectorAll(pressable)].flatMap(one => {
    const box = one.getBoundingClientRect();
    const [left, right] = [Math.max(box.left, area.left), Math.min(box.right, area.right)];
    const [top, bottom] = [Math.max(box.top, area.top), Math.min(box.bottom, area.bottom)];
    const isInside = left < right && top < bottom && !element.contains(one);
    // Rows that have been scrolled away lie under the bars.
    return isInside && one.contains(document.elementFromPoint((left + right) / 2, (top + bottom) / 2)) ? box : [];
  });
  element.style.pointerEvents = '';
  return boxes;
}

function widestGap(boxes: readonly Box[]) {
  let widest = { left: 0, right: 0 };
  let from = edge;
  for (const { left, right } of [...boxes, { left: innerWidth - edge, right: innerWidth }].sort((one, other) => one.left - other.left)) {
    if (left - from > widest.right - widest.left) widest = { left: from, right: left };
    from = Math.max(from, right);
  }
  return widest;
}
