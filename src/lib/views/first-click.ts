/** For a button that stays, but means something else after each press: the second half of a double click is not meant for it. */
export const onFirstClick = (press: (click: MouseEvent) => unknown) => (click: MouseEvent) => click.detail > 1 || press(click);

const controls = 'button, a, label, input, select, textarea, tr, li';

/**
 * Called once, at the start. The second half of a double click belongs to what the first half has pressed: where that has gone,
 * or something has opened in front of it, the click would press whatever stands there now.
 */
export function keepDoubleClicksTogether() {
  let first: Element | null = null;
  let isStray = false;
  const stop = (event: Event) => {
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  // Not at the click itself: a press on a label makes one more, on its input.
  window.addEventListener(
    'mousedown',
    press => {
      const target = press.target as Element;
      const pressed = target.closest(controls) ?? target;
      if (press.detail < 2) first = pressed;
      isStray = pressed !== first;
      if (isStray) stop(press);
    },
    true,
  );
  for (const name of ['click', 'dblclick'] as const) {
    window.addEventListener(name, event => isStray && event.detail > 1 && stop(event), true);
  }
}
