import type { ServerFeature } from '../../feature';

export const chat: ServerFeature = {};
