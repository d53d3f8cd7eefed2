import type { Refused } from '../data';
import { getLogger } from '../log';
import { showMessage } from '../views';

/** For a failed request that no screen has reported. The request itself is never logged: it may hold a password or a token. */
export function tellRefusal(refused: Refused) {
  const { status, statusText, answer, message } = refused;
  const log = getLogger('VESKA.Session');
  if (status === 0) return;
  if (status === 403) return log.error(`Refused (403): ${message}`);
  if (answer.message) return showMessage('error', refusalText(refused));
  const what = !statusText || statusText === 'error' ? 'Failed to communicate' : `${statusText} while communicating`;
  log.error(`Error (${status}): ${what} with the server.`);
  showMessage('error', 'Communication error! Failed to fetch data.');
}

/** What the server said, and below it what it said of each field. */
export function refusalText({ message, errors, answer }: Refused) {
  const fields = Object.keys(errors).map(field => `${field}: ${[answer.errors[field]].flat().join(' ')}`);
  return [message, ...(fields.length ? ['-Validation-', ...fields] : [])].join('\n');
}
