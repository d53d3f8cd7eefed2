import type { ServerFeature } from '../../feature';

export const events: ServerFeature = {};
