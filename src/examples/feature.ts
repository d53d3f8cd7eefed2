import { models } from '../lib/data';
import { feature } from '../lib/shell';

/** Small hosts for the components that no screen of the product starts. */
export const Examples = feature('Examples', { isOptional: true, Model: models('Examples'), lateDefinitions: () => import('./late') });
