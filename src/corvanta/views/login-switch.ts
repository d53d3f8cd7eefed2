import type { AnyRecord } from '../../lib/data';
import { confirm, showMessage } from '../../lib/views';

/** Activates or deactivates a person's login by `save`. Whoever locks somebody out is asked first, and either is said once it is done. */
export async function switchLogin({ displayText }: AnyRecord, isActive: boolean, save: () => Promise<unknown>) {
  const loss = `${displayText} can no longer sign in until somebody activates them again.`;
  if (!isActive && !(await confirm(loss, { title: 'Deactivate?', warning: true }))) return;
  await save();
  showMessage('success', `${displayText} has been ${isActive ? 'activated' : 'deactivated'}.`);
}
