import type { ServerFeature } from '../../feature';

export const dashboards: ServerFeature = {};
