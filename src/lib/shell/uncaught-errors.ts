import { config } from '../config';
import { Refused } from '../data';
import { getLogger } from '../log';
import { tellRefusal } from '../session';
import { alert, reportFailure } from '../views';

/** Whatever nobody has caught is logged, and told to the person. */
export function catchUncaughtErrors() {
  window.addEventListener('error', ({ message, filename, lineno, error }) => {
    // The browser's note that it put off a measurement by one frame; nothing has gone wrong.
    if (!message.startsWith('ResizeObserver loop')) void tell(`'${message}' on line ${lineno} of ${filename}`, error);
  });
  window.addEventListener('unhandledrejection', ({ reason }) => {
    if (reason instanceof Refused) tellRefusal(reason);
    // A dialog that is left rejects too, with its element or with nothing: that is no fault.
    else if (reason && !(reason instanceof Element) && reason.name !== 'AbortError') void tell(`'${reason}'`, reason);
  });
}

let isTelling = false;

/** One notice at a time: a fault in a loop would bury the page under them. */
async function tell(what: string, error: unknown) {
  getLogger('VESKA').error(what, error);
  if (isTelling) return;
  isTelling = true;
  const request = `Something unexpected happened. Please pass on a screenshot of this error to ${config.supportEmail}:`;
  await alert(`${request}\n\n${what}`, { warning: true }).catch(reportFailure); // Its code may be what could not be fetched.
  isTelling = false;
}
