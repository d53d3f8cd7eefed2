import '../src/entities';
import { core } from './core';
import type { ServerFeature } from './feature';
import { sessions } from './session';

/** A feature may rely on those before it. */
export const features: readonly ServerFeature[] = [
  core,
  sessions,
];
