import type { ServerFeature } from '../../feature';

export const tasks: ServerFeature = {};
