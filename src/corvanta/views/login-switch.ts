import { confirm, showMessage } from '../../lib/views';

/**
 * Activates or deactivates a person's login by `save`. Whoever locks somebody out is asked first, and reads what `goesOn` without them.
 * Either is said once it is done.
 */
export async function switchLogin(who: string, isActive: boolean, save: () => Promise<unknown>, goesOn = '') {
  const loss = `${who} can no longer log in until somebody activates them again.\n${goesOn}`.trim();
  if (!isActive && !(await confirm(loss, { title: 'Deactivate?', warning: true }))) return;
  await save();
  showMessage('success', `${who} has been ${isActive ? 'activated' : 'deactivated'}.`);
}
