import { action } from '../../../lib/data';
import { isOn, type Id } from '../../../lib/entity';
import { showMessage } from '../../../lib/views';
import { resendRegistrationEmail } from '../../records/members';
import { inLease, isSyncedWithStarrez, registrationStatus } from '../../values';
import { confirmRemoval } from '../../views';
import type { Resident } from './given';

/** What staff can do to a resident's registration. */
export interface RowAction {
  label(resident: Resident): string;
  /** Why it cannot be done now. */
  obstacle(resident: Resident): string | undefined;
  run(resident: Resident): Promise<void>;
}

const root = '/custom/corvanta/corvantastudent';
const changes = ['Core.Member'] as const;
const activate = action<{ student_id: Id }>({ path: `${root}/activate`, changes });
const deactivate = action<{ student_id: Id }>({ path: `${root}/deactivate`, changes });

export const registrationStatusOf = (resident: Resident) => registrationStatus(resident, isActive(resident));

export const deletion: RowAction = {
  label: () => 'Delete',
  obstacle: managedElsewhere,
  async run(resident) {
    if (!(await confirmRemoval(resident))) return;
    // Their login stays. The member may take the resident along, or have gone in an earlier try that broke off.
    await resident.related('member_id')?.destroy({ mayBeGone: true });
    await resident.destroy({ mayBeGone: true });
    showMessage('success', `${resident.displayText} has been deleted.`);
  },
};

export const invitation: RowAction = {
  label: () => 'Re-invite',
  obstacle: resident =>
    managedElsewhere(resident) ?? (!inLease(resident) || isActive(resident) ? 'Cannot send activation email to active members' : undefined),
  async run(resident) {
    await resendRegistrationEmail({ member_id: resident.get('member_id')! });
    showMessage('success', `The registration email has been sent to ${resident.displayText} again.`);
  },
};

export const activation: RowAction = {
  label: resident => (isActive(resident) ? 'Deactivate' : 'Activate'),
  obstacle: resident =>
    managedElsewhere(resident) ?? (inLease(resident) ? undefined : 'Status cannot be changed until the lease dates are updated.'),
  async run(resident) {
    const active = isActive(resident) ? 0 : 1;
    await (active ? activate : deactivate)({ student_id: resident.id! });
    resident.related('member_id')?.set({ active }, { fromServer: true });
    resident.trigger('change', resident); // The row follows the resident, not their member.
  },
};

const isActive = (resident: Resident) => isOn(resident.related('member_id')?.get('active'));

export function managedElsewhere(resident: Resident) {
  return isSyncedWithStarrez(resident) ? 'This resident is managed by StarRez' : undefined;
}
