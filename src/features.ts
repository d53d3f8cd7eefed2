import { Core } from './core/feature';
import { Corvanta } from './corvanta/feature';

/** Of two features that know the same slug, the first one has it. */
export const features = [Core, Corvanta];
