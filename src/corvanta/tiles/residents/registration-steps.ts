/*
 * Carries out the steps that the row actions offer, and is imported when one of them is first run.
 * Each step talks to the server first and then tells the person or updates the row, so a failed
 * request throws before any success is shown.
 */
import { action } from '../../../lib/data';
import type { Id } from '../../../lib/entity';
import { showMessage } from '../../../lib/views';
import { destroyWithMember, lossOfResident } from '../../records/leaving';
import { resendRegistrationEmail } from '../../records/members';
import { nameAndPlace } from '../../state';
import { confirmRemoval, saidDeleted, switchLogin } from '../../views';
import type { Resident } from './given';
import { isActive } from './registration';

const root = '/custom/corvanta/corvantastudent';
const changes = ['Core.Member'] as const;
const activate = action<{ student_id: Id }>({ path: `${root}/activate`, changes });
const deactivate = action<{ student_id: Id }>({ path: `${root}/deactivate`, changes });

export async function remove(resident: Resident) {
  // Nothing is deleted unless the person confirms.
  if (!(await confirmRemoval(resident, { loss: lossOfResident(resident) }))) return;
  saidDeleted(await destroyWithMember(resident));
}

export async function invite(resident: Resident) {
  await resendRegistrationEmail({ member_id: resident.get('member_id')! });
  showMessage('success', `The registration email has been sent to ${resident.displayText} again.`);
}

export async function changeStatus(resident: Resident) {
  // This is the state to reach, not the present one: an active member gives false, so `deactivate`
  // is called and 0 is stored.
  const active = !isActive(resident);
  await switchLogin(nameAndPlace(resident), active, async () => {
    await (active ? activate : deactivate)({ student_id: resident.id! });
    resident.related('member_id')?.set({ active: active ? 1 : 0 }, { fromServer: true });
    resident.trigger('change', resident); // The row follows the resident, not their member.
  });
}
