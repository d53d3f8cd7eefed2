import type { TemplateResult } from 'lit-html';
import { device } from '../../../platform/device';
import { config } from '../../config';
import type { DialogOptions } from './dialog';
import { loadDialog } from './in-front';
import { restBusyButtons } from './top-layer';

interface Wording {
  title?: string;
  /** Something is lost by "Yes", or has gone wrong. */
  warning?: boolean;
}

interface Question extends Wording {
  /** The message with its markup, for the dialogs that can show any. */
  styled?: TemplateResult;
  /** Takes the question away when it ends. That of a phone's own look stays. */
  until?: Promise<unknown>;
  /** Where somebody who reads only the buttons could take "Yes" for the opposite. */
  answers?: readonly [yes: string, no: string];
}

async function ask(options: DialogOptions, until?: Promise<unknown>) {
  const question = (await loadDialog()).dialog(options);
  void until?.then(() => question.close());
  return question.answer;
}

/** Asks for a yes or a no, on a phone in its own look. Anything but the first answer is a no. */
export async function confirm(
  message: string,
  { title = config.appName || 'Confirm', warning, styled, until, answers = ['Yes', 'No'] }: Question = {},
) {
  if (device.dialogs) return device.dialogs.confirm(message, title, answers).finally(restBusyButtons());
  return (await ask({ title, message: styled ?? message, warning, buttons: answers, escKey: true }, until)) === 1;
}

/** Tells something that must not be missed, and ends when it has been read. */
export async function alert(message: string, { title = config.appName || 'Notice', warning }: Wording = {}) {
  if (device.dialogs) return device.dialogs.alert(message, title).finally(restBusyButtons());
  await ask({ title, message, warning, escKey: true });
}
