import { takeBack } from '../back';
import { holdPlace, openMenus } from '../focus';
import { settleWork } from '../unsaved';

interface Open {
  /** Leaves it unanswered. */
  dismiss(): void;
  /** From here on Back no longer closes it. */
  releaseBack(): void;
  returnFocus(): void;
}

/** The foremost last. */
const modals = new Map<HTMLDialogElement, Open>();
const floating = new Set<HTMLElement>();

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
  floating.forEach(float);
}

export function closeModal(modal: HTMLDialogElement) {
  const open = modals.get(modal);
  if (!open) return;
  modals.delete(modal);
  open.releaseBack();
  modal.close(); // Gives the focus back to where it was.
  modal.remove();
  open.returnFocus();
  floating.forEach(float);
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

/** While a question is open it is the person who is waited for, and no button spins. Returns the function that lets them spin again. */
export function restBusyButtons() {
  const buttons = document.querySelectorAll('[aria-busy=true]:not([data-resting])');
  for (const button of buttons) button.toggleAttribute('data-resting', true);
  return () => buttons.forEach(button => button.removeAttribute('data-resting'));
}

/** Leaves every dialog and the lightbox unanswered, as when the person who was asked has signed out. */
export const dismissDialogs = () => dismiss('dialog');

/** What has a close mark goes with its page. A question that has come meanwhile stays: to leave it is an answer, and may raise an alarm. */
const withPage = '.lightbox, :has(.veska-dialog-content-close)';
export const openWithPage = () => [...modals.keys()].filter(modal => modal.matches(withPage));
export const dismissWithPage = () => dismiss(withPage);

function dismiss(which: string) {
  for (const [modal, { dismiss }] of [...modals].reverse()) {
    if (!modal.matches(which)) continue;
    settleWork(modal);
    dismiss();
  }
}

/** Keeps an element above everything. It stands inside the foremost dialog: outside, it could be neither pressed nor heard. */
export function float(element: HTMLElement) {
  floating.add(element);
  element.popover = 'manual';
  ([...modals.keys()].at(-1) ?? document.body).append(element);
  element.showPopover?.();
}

export function sink(element: HTMLElement | undefined) {
  if (element) floating.delete(element);
  element?.remove();
}

export const element = <Tag extends keyof HTMLElementTagNameMap>(tag: Tag, ...classes: (string | false | undefined)[]) =>
  Object.assign(document.createElement(tag), { className: classes.filter(Boolean).join(' ') });
