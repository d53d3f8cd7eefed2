/** In ms and pixels: how soon and how close a finger taps again for both to be one double tap. Half a row further, it means the next one. */
const [soon, close] = [300, 22];
let isDoubleTap = false;

/** An iPhone counts each tap as a first one. A click without a count was made by a key. */
const isSecond = ({ detail }: MouseEvent) => detail > 1 || (detail === 1 && isDoubleTap);

/** For a button that stays, but means something else after each press: the second half of a double click is not meant for it. */
export const onFirstClick = (press: (click: MouseEvent) => unknown) => (click: MouseEvent) => isSecond(click) || press(click);

const controls = 'button, a, label, input, select, textarea, tr, li';

/**
 * Called once, at the start. The second half of a double click belongs to what the first half has pressed: where that has gone,
 * or something has opened in front of it, the click would press whatever stands there now. And a press counts for what it began on,
 * also where that moves away beneath the mouse: leaving a field may say what is wrong there, which takes room.
 */
export function keepPressesTogether() {
  let first: Element | null = null;
  let isStray = false;
  let began = { x: 0, y: 0, top: 0, at: -Infinity };
  const stop = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const topOf = (element: Element | null) => element?.getBoundingClientRect().top ?? 0;
  window.addEventListener(
    'pointerdown',
    ({ pointerType, clientX, clientY, timeStamp }) => {
      const isClose = Math.hypot(clientX - began.x, clientY - began.y) < close;
      isDoubleTap = pointerType === 'touch' && isClose && timeStamp - began.at < soon;
    },
    true,
  );
  // Not at the click itself: a press on a label makes one more, on its input.
  window.addEventListener(
    'mousedown',
    press => {
      const target = press.target as Element;
      const pressed = target.closest(controls) ?? target;
      if (!isSecond(press)) first = pressed;
      isStray = pressed !== first;
      if (isStray) stop(press);
      began = { x: press.clientX, y: press.clientY, top: topOf(pressed), at: press.timeStamp };
    },
    true,
  );
  window.addEventListener('mouseup', release => {
    const isClickable =
      !release.button && !isStray && first?.matches(':is(button, a, label, [type=checkbox], [type=radio]):not(:disabled)');
    if (!isClickable || !first!.isConnected || first!.contains(release.target as Node)) return;
    const isStill = release.clientX === began.x && release.clientY === began.y;
    if (!isStill || topOf(first) === began.top) return;
    first!.dispatchEvent(new MouseEvent('click', release)); // With its keys: Ctrl opens a link in another tab.
    isStray = true; // The browser's own click goes to what surrounds both places, and a label or a row would be pressed again.
  });
  for (const name of ['click', 'dblclick'] as const) {
    window.addEventListener(name, event => isStray && event.detail > 0 && stop(event), true);
  }

  // Enter that is held down presses once, and so do two quick strokes: they would go on to answer the question that the first has opened.
  const isStrayStroke = ({ key, repeat, target }: KeyboardEvent) =>
    [' ', 'Enter'].includes(key) && (target as Element).matches('button, a') && (repeat || isUnread((target as Element).closest('dialog')));
  window.addEventListener('keydown', stroke => isStrayStroke(stroke) && stop(stroke), true);
}

/** By the style sheet, a question takes no press at first. */
const isUnread = (dialog: Element | null) => !!dialog && getComputedStyle(dialog).pointerEvents === 'none';
