import '../src/entities';
import type { ServerFeature } from './feature';

/** A feature may rely on those before it. */
export const features: readonly ServerFeature[] = [
];
