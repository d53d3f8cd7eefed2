import { models } from '../lib/data';
import { feature } from '../lib/shell';

export const Image = feature('Image', { Model: models('Image'), lateDefinitions: () => import('./definitions') });
