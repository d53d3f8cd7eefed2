import type { ServerFeature } from '../../feature';

export const documents: ServerFeature = {};
