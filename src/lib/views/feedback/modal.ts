import { takeBack } from '../back';
import { holdPlace, openMenus } from '../focus';
import { floatAgain, modals, restBusyButtons } from './top-layer';

/** Puts a dialog in front of the page, which takes no press or key until it is taken away again. */
export function openModal(modal: HTMLDialogElement, dismiss: () => void, { escKey = true } = {}) {
  const leave = () => escKey && dismiss();
  // Left to itself the browser closes a dialog at Escape, also one that must be answered.
  modal.setAttribute('closedby', escKey ? 'closerequest' : 'none');
  modal.addEventListener('cancel', event => {
    if (event.target !== modal) return; // A file input says "cancel" too, when its picker is left.
    event.preventDefault();
    if (event.cancelable) leave();
  });
  // The browser lets nobody hold a dialog open twice in a row without a press in between.
  modal.addEventListener('close', () => {
    if (!modals.has(modal)) return;
    modal.showModal();
    leave();
  });
  modal.addEventListener('close', restBusyButtons());
  document.body.append(modal);
  // The dialog would close a menu, too, but give the focus back to the entry in it that nobody sees any more.
  for (const menu of openMenus()) menu.hidePopover();
  const returnFocus = keepFocus();
  modal.showModal();
  modals.set(modal, { dismiss, releaseBack: takeBack(leave), returnFocus });
  floatAgain();
}

export function closeModal(modal: HTMLDialogElement) {
  const open = modals.get(modal);
  if (!open) return;
  modals.delete(modal);
  open.releaseBack();
  modal.close(); // Gives the focus back to where it was.
  modal.remove();
  open.returnFocus();
  floatAgain();
}

/** What the browser does not give back: a text field's caret, or what is typed next would go nowhere, and the focus of what only held a place. */
function keepFocus() {
  const focused = document.activeElement as HTMLInputElement;
  const { selectionStart, selectionEnd } = focused;
  const onlyHeldPlace = focused.hasAttribute('data-holds-place');
  return () => {
    if (onlyHeldPlace && document.activeElement === document.body) holdPlace(focused);
    if (selectionStart != null && focused === document.activeElement) focused.setSelectionRange(selectionStart, selectionEnd);
  };
}
