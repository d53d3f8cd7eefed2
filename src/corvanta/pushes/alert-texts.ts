import { shared } from '../state';
import { AlertMessagesEnum } from '../values';

/** The texts that the resident's property has for its alerts, if any. */
export const alertSettings = () => shared.alertMessages.at(0);

export const alertText = (key: keyof typeof AlertMessagesEnum) => alertSettings()?.get(key) || AlertMessagesEnum[key];
