import { shared } from '../state';
import { AlertMessagesEnum } from '../values';

/** The texts that the resident's property has for its alerts, if any. */
export const alertSettings = () => shared.alertMessages.at(0);

/** A text of blanks counts as none: the buttons would stand there without a word, also the one that calls for help. */
export const alertText = (key: keyof typeof AlertMessagesEnum) => alertSettings()?.text(key).trim() || AlertMessagesEnum[key];
