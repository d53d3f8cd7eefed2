import { isBeingSaved } from '../views';

// What is changed while it is being saved would be lost, or be called saved without having been sent.
for (const name of ['beforeinput', 'keydown', 'pointerdown', 'mousedown', 'click', 'dblclick', 'drop'])
  document.addEventListener(name, keepOut, true);

/** Links and the buttons under a form wait for the answer by themselves, and so does whatever else says that it can be used meanwhile. */
const usable = 'a, .form-actions, [data-while-saving]';

function keepOut(press: Event) {
  const target = press.target as Element;
  if (!isBeingSaved(target) || target.closest(usable) || isForBrowser(press as KeyboardEvent)) return;
  press.preventDefault();
  press.stopPropagation();
}

/** Going on to the next field, closing a dialog or loading the page anew changes nothing here. */
const isForBrowser = ({ key, ctrlKey, metaKey }: KeyboardEvent) => ctrlKey || metaKey || /^(Tab|Escape|F\d+)$/.test(key);
