import { features } from '../../lib/shell/features';

// Named here and not in `feature.ts`, which travels with every first screen.
const core = features.find(({ name }) => name === 'Core');
if (core) core.administrations = { ...core.administrations, ChatMessage: () => import('./message-administration') };
