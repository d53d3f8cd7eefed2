import { shared } from '../state';
import { AlertMessagesEnum } from '../values';

/** Those of the resident's property, if it has any. */
export const alertSettings = () => shared.alertMessages.at(0);

export const alertText = (key: keyof typeof AlertMessagesEnum) => alertSettings()?.get(key) || AlertMessagesEnum[key];
