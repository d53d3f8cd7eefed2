import { Core } from './core/feature';

/** Of two features that know the same slug, the first one has it. */
export const features = [Core];
