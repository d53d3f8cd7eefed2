import warning from '@tabler/icons/outline/alert-triangle.svg?raw';
import check from '@tabler/icons/outline/check.svg?raw';
import info from '@tabler/icons/outline/info-circle.svg?raw';
import cross from '@tabler/icons/outline/x.svg?raw';
import { html, nothing, render } from 'lit-html';
import { device } from '../../../platform/device';
import { config } from '../../config';
import { Aborted, NotReached, Refused } from '../../data';
import { getLogger } from '../../log';
import { icon } from '../icon';
import { reloadPage } from '../unsaved';
import { element, float, sink } from './top-layer';

const types = {
  success: { sign: check, role: 'status' },
  message: { sign: info, role: 'status' },
  alert: { sign: warning, role: 'alert' },
  error: { sign: warning, role: 'alert' },
};
export type MessageType = keyof typeof types;

/** A button in the message. */
interface MessageAction {
  label: string;
  run(): unknown;
}

let bar: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
/** What had the focus before somebody went into the bar. */
let cameFrom: EventTarget | null;

/** A status that comes into the page together with its text is not heard. An alert is. */
const untilHeard = 100;

/** Says something for `delay` ms (0: until it is dismissed), above whatever is on screen. It takes the place of the last message. */
export function showMessage(type: MessageType, message: string, delay = 7000, action?: MessageAction) {
  hideMessage();
  if (type === 'error') console.error(message);
  else getLogger('VESKA').info(message);
  const own = (bar = element('div', 'veska-message', type));
  own.role = types[type].role;
  own.addEventListener('click', hideMessage, true); // First, since its button may lead to the next message.
  own.addEventListener('mousedown', event => event.preventDefault()); // A field that got the focus back would open its list or calendar.
  own.addEventListener('focusin', ({ relatedTarget }) => {
    if (!own.contains(relatedTarget as Node | null)) cameFrom = relatedTarget;
  });
  float(own);
  const fill = () =>
    render(
      html`
      ${icon(types[type].sign)}
      <div>
        <p>${message}</p>
        ${action ? html`<button type="button" class="action" @click=${() => action.run()}>${action.label}</button>` : nothing}
      </div>
      <button type="button" aria-label="Dismiss">${icon(cross)}</button>`,
      own,
    );
  if (own.role === 'alert') fill();
  else setTimeout(fill, untilHeard);
  // Whoever is about to press a button in it is not hurried.
  const expire = () => (own.matches(':hover, :focus-within') ? wait() : hideMessage());
  const wait = () => (timer = setTimeout(expire, delay));
  if (delay) wait();
}

/**
 * Tells of what has come by itself, and answers whether it did. It takes nothing off the screen that somebody has to know:
 * an alarm, or that their answer was not sent.
 */
export function showNews(message: string, action: MessageAction) {
  if (bar?.role === 'alert') return false;
  showMessage('message', message, undefined, action);
  return true;
}

export function hideMessage() {
  clearTimeout(timer);
  const hasFocus = bar?.contains(document.activeElement);
  sink(bar);
  bar = undefined;
  if (hasFocus && cameFrom instanceof HTMLElement) cameFrom.focus({ preventScroll: true });
}

/** Takes the last refusal off the screen: whoever tries again must not read it beside the new outcome. */
export function hideRefusal() {
  if (bar?.role === 'alert') hideMessage();
}

/** Without a connection neither a save nor a dialog's code arrives. */
const unknownFailure = () =>
  device.isOnline() ? 'An unknown error has occurred.' : 'You are offline. Try again when you have a connection.';

/** What to tell a person about a failure. The text of a fault in the program would mean nothing to them. */
export const failureText = (problem: unknown) => (problem instanceof Refused && problem.message) || unknownFailure();

/** Tells whoever caused it that a save, a delete or an action has failed. Errors of single fields are told by their record. */
export function reportFailure(problem: unknown, action?: MessageAction) {
  if (problem instanceof Aborted) return;
  const isRefused = problem instanceof Refused;
  if (!isRefused) console.error(problem);
  // After an upgrade the code of a press may be gone, which the native shell has. On the web only the server can lead to the login.
  const needsReload = isRefused ? problem.status === 401 && !config.isApp : device.isOnline() && !device.isNative;
  if (needsReload) action ??= { label: 'Reload', run: reloadPage };
  showMessage('alert', problem instanceof NotReached ? unknownFailure() : failureText(problem), undefined, action);
}
