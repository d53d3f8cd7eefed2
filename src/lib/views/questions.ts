import { dialog } from './dialog';

interface Wording {
  title?: string;
  /** Something is lost by "Yes", or has gone wrong. */
  warning?: boolean;
}

/** Asks for a yes or a no. Anything but "Yes" is a no. */
export async function confirm(message: string, { title = 'Confirm', warning }: Wording = {}) {
  const button = await dialog({ title, message, warning, buttons: ['Yes', 'No'], escKey: true }).promise.catch(() => undefined);
  return button === 1;
}

/** Tells something that must not be missed, and ends when it has been read. */
export async function alert(message: string, { title = 'Notice', warning }: Wording = {}) {
  await dialog({ title, message, warning, escKey: true }).promise.catch(() => undefined);
}
