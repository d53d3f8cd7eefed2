import type { Refused } from '../data';
import { getLogger } from '../log';
import { showMessage } from '../views';

/** For a failed request that no screen has reported. The request itself is never logged: it may hold a password or a token. */
export function xhrErrorHandler({ status, statusText, answer, message }: Refused) {
  const log = getLogger('VESKA.Session');
  if (status === 0) return;
  if (status === 403) return log.error(`Refused (403): ${message}`);
  if (answer.message) return showMessage('error', [message, ...validationLines(answer.errors)].join('\n'));
  const what = !statusText || statusText === 'error' ? 'Failed to communicate' : `${statusText} while communicating`;
  log.error(`Error (${status}): ${what} with the server.`);
  showMessage('error', 'Communication error! Failed to fetch data.');
}

function validationLines(errors?: { [field: string]: string | string[] }) {
  const lines = Object.entries(errors ?? {}).map(([field, texts]) => `${field}: ${[texts].flat().join(' ')}`);
  return lines.length ? ['-Validation-', ...lines] : [];
}
