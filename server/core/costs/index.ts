import type { ServerFeature } from '../../feature';

export const costs: ServerFeature = {};
