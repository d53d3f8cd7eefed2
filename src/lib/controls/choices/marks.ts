import { isOn } from '../../entity';

/** Whether a mark is set, whatever it holds: only "0" is off. */
export const isSet = (value: unknown) => isOn(value) || (!!value && value !== '0');
