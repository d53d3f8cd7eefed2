import type { ServerFeature } from '../../feature';

export const customFields: ServerFeature = {};
