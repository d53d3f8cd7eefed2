import '../src/entities';
import { core } from './core';
import { corvanta } from './corvanta';
import { devices } from './devices';
import { examples } from './examples';
import type { ServerFeature } from './feature';
import { image } from './image';
import { sessions } from './session';

/** A feature may rely on those before it. */
export const features: readonly ServerFeature[] = [...core, image, sessions, devices, ...corvanta, ...examples];
