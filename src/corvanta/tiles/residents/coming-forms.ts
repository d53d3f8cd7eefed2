import { onDemand } from '../../../lib/views';

/** With their controls and the map they weigh more than the lists, which therefore do not wait for them. */
export const forms = onDemand(() => import('./forms'));
export type Forms = Awaited<ReturnType<typeof forms.load>>;
