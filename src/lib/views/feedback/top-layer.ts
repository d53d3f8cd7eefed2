import { settleWork } from '../unsaved';

interface Open {
  /** Leaves it unanswered. */
  dismiss(): void;
  /** From here on Back no longer closes it. */
  releaseBack(): void;
  returnFocus(): void;
}

/** The dialogs in front of the page, the foremost last. */
export const modals = new Map<HTMLDialogElement, Open>();
const floating = new Set<HTMLElement>();

export const isPageCovered = () => modals.size > 0;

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

/** What floats comes into the dialog that is the foremost now. */
export const floatAgain = () => floating.forEach(float);

export function sink(element: HTMLElement | undefined) {
  if (element) floating.delete(element);
  element?.remove();
}

export const element = <Tag extends keyof HTMLElementTagNameMap>(tag: Tag, ...classes: (string | false | undefined)[]) =>
  Object.assign(document.createElement(tag), { className: classes.filter(Boolean).join(' ') });
