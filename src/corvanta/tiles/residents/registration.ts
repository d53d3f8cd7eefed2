import { action } from '../../../lib/data';
import { isOn, type Id } from '../../../lib/entity';
import { session } from '../../../lib/session';
import { confirm, showMessage } from '../../../lib/views';
import { beforeLease, inLease } from '../../values';
import type { Resident } from './given';

/** What staff can do to a resident's registration. */
export interface RowAction {
  label(resident: Resident): string;
  /** Why it cannot be done now. */
  obstacle(resident: Resident): string | undefined;
  run(resident: Resident): Promise<void>;
}

const root = '/custom/corvanta/corvantastudent';
const activate = action<{ student_id: Id }>({ path: `${root}/activate` });
const deactivate = action<{ student_id: Id }>({ path: `${root}/deactivate` });
const resendRegistrationEmail = action<{ member_id: Id }>({ path: `${root}/resend_registration_email` });

export function registrationStatusOf(resident: Resident) {
  if (!inLease(resident) && !beforeLease(resident)) return 'Contract Ended';
  return isActive(resident) ? 'Active' : 'Inactive';
}

export const deletion: RowAction = {
  label: () => 'Delete',
  obstacle: managedElsewhere,
  async run(resident) {
    if (!await confirm(`Are you sure you want to delete ${resident.displayText}?`, { title: 'Delete', warning: true })) return;
    // One request for the resident and their member: of two, the second could fail and leave half a person.
    await resident.destroy({ deleteUser: session.member.id });
    showMessage('success', `${resident.displayText} has been deleted.`);
  },
};

export const invitation: RowAction = {
  label: () => 'Re-invite',
  obstacle: resident => managedElsewhere(resident)
    ?? (!inLease(resident) || isActive(resident) ? 'Cannot send activation email to active members' : undefined),
  async run(resident) {
    await resendRegistrationEmail({ member_id: resident.get('member_id')! });
    showMessage('success', `The registration email has been sent to ${resident.displayText} again.`);
  },
};

export const activation: RowAction = {
  label: resident => isActive(resident) ? 'Deactivate' : 'Activate',
  obstacle: resident => managedElsewhere(resident)
    ?? (inLease(resident) ? undefined : 'Status cannot be changed until the lease dates are updated.'),
  async run(resident) {
    const active = isActive(resident) ? 0 : 1;
    await (active ? activate : deactivate)({ student_id: resident.id! });
    resident.related('member_id')?.set({ active }, { fromServer: true });
    resident.trigger('change', resident); // The row follows the resident, not their member.
  },
};

const isActive = (resident: Resident) => isOn(resident.related('member_id')?.get('active'));

export function managedElsewhere(resident: Resident) {
  const mark = resident.get('synced_with_starrez');
  return mark && String(mark) !== '0' ? 'This resident is managed by StarRez' : undefined;
}
