import type { ServerFeature } from '../../feature';

export const workflow: ServerFeature = {};
