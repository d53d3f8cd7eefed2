import { config } from '../config';
import { focusHeading, isFocusLost } from '../views';

/** The screens on the way here, oldest first, each with the button or link that was pressed last. */
let trail: { address: string; control: string }[] = [];

const controls = 'a, button';
const longestTrail = 20;
/**
 * A new screen keeps its focus for this long. The rows of a list come after it; and a browser that steps back to "#name" finds the entry
 * of the closed menu that has this id, and takes the focus away.
 */
const patience = 3000;
/** Lets go of the control that the last screen gave the focus back to. */
let settle = () => {};

export function notePress(address: string, pressed: EventTarget | null) {
  settle(); // Whoever presses something goes on from there.
  const control = pressed instanceof Element && pressed.closest(controls);
  if (!control) return;
  // Nobody comes back to a form in order to save once more: a submit button, which has no type, leaves no step.
  const step = control.matches('button:not([type])') ? [] : [{ address, control: describe(control) }];
  trail = [...trailBefore(address), ...step].slice(-longestTrail);
}

/** Gives the focus to a screen's heading; on a screen that was left before, back to the control that led away. */
export function focusScreen(address: string, screen: HTMLElement) {
  settle(); // The next screen may have a control of the same name.
  const step = trail.find(step => step.address === address);
  const control = step?.control;
  trail = trailBefore(address).concat(step ?? []); // Forward, and Back leads here once more.
  const heading = focusHeading(screen);
  // The page may still be scrolled as far as the last screen was. One of the app has chosen its place already.
  if (!config.isApp && heading !== screen) heading.scrollIntoView({ block: 'nearest' });
  if (!control) return;

  let wanted: HTMLElement = heading;
  let wasShown = false;
  const restore = () => {
    if (isFocusLost() || document.activeElement === heading) {
      const found = [...screen.querySelectorAll<HTMLElement>(controls)].find(candidate => describe(candidate) === control);
      wanted = found ?? heading;
      wanted.focus({ preventScroll: !found || wasShown }); // Once: whoever scrolls on is not called back.
      wasShown ||= Boolean(found);
    } else if (document.activeElement !== wanted) settle();
  };
  const watch = setInterval(restore, 100);
  settle = () => clearInterval(watch);
  setTimeout(settle, patience);
  restore();
}

export function forgetFocus() {
  trail = [];
}

/** Lets a screen begin at its heading: whoever asks for it in the menu does not go back. */
export function startAfresh(address: string) {
  trail = trail.filter(step => step.address !== address);
}

function trailBefore(address: string) {
  const position = trail.findIndex(step => step.address === address);
  return position < 0 ? trail : trail.slice(0, position);
}

/** A screen is drawn anew on coming back, so a control is known by its name and by the record that it stands in. */
function describe(control: Element) {
  const { id, modelId } = control.closest<HTMLElement>('[data-id], [data-model-id]')?.dataset ?? {};
  return `${id ?? modelId} ${control.ariaLabel ?? control.textContent?.trim()}`;
}
