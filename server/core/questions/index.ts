import type { ServerFeature } from '../../feature';

export const questions: ServerFeature = {};
