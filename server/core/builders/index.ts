import type { ServerFeature } from '../../feature';

export const builders: ServerFeature = {};
