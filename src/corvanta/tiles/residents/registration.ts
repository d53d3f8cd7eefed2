/*
 * Decides what staff may do with a resident and under which label, without loading the code that
 * does it. A caller asks for the obstacle first, where undefined means that the action is
 * possible, and then calls `run`, which imports the steps on demand.
 */
import { isOn } from '../../../lib/entity';
import { inLease, isSyncedWithStarrez, registrationStatus } from '../../values';
import type { Resident } from './given';

/** What staff can do to a resident's registration. */
export interface RowAction {
  label(resident: Resident): string;
  /** Why it cannot be done now. */
  obstacle(resident: Resident): string | undefined;
  run(resident: Resident): Promise<void>;
}

const steps = () => import('./registration-steps');

export const registrationStatusOf = (resident: Resident) => registrationStatus(resident, isActive(resident));

export const deletion: RowAction = {
  label: () => 'Delete',
  obstacle: managedElsewhere,
  run: async resident => (await steps()).remove(resident),
};

export const invitation: RowAction = {
  label: () => 'Re-invite',
  // Whatever prevents activation prevents an invitation too, and its reason is given first.
  obstacle: resident =>
    activation.obstacle(resident) ?? (isActive(resident) ? 'Cannot send activation email to active members' : undefined),
  run: async resident => (await steps()).invite(resident),
};

export const activation: RowAction = {
  label: resident => (isActive(resident) ? 'Deactivate' : 'Activate'),
  obstacle: resident =>
    managedElsewhere(resident) ?? (inLease(resident) ? undefined : 'Status cannot be changed until the lease dates are updated.'),
  run: async resident => (await steps()).changeStatus(resident),
};

export const isActive = (resident: Resident) => isOn(resident.related('member_id')?.get('active'));

/**
 * Has to stay a function declaration: `deletion` reads it while the module is still being
 * evaluated, when a `const` down here could not be used yet.
 */
export function managedElsewhere(resident: Resident) {
  return isSyncedWithStarrez(resident) ? 'This resident is managed by StarRez' : undefined;
}
