import { action, type AnyRecord, type RecordOf } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { session } from '../../lib/session';
import { alert } from '../../lib/views';

export const getMember = () => session.member;

/** The person behind an account: of a resident, of staff, a manager or a team member. A bare member is their own. */
export const memberOf = (account: AnyRecord) =>
  (account.entity.name === 'Core.Member' ? account : account.related('member_id')) as RecordOf<'Core.Member'> | null;

/** For residents, staff and team members alike. */
export const resendRegistrationEmail = action<{ member_id: Id }>({ path: '/custom/corvanta/corvantastudent/resend_registration_email' });

/** Makes a staff record ready to be saved, and answers whether it may be. */
export function expandCoreMemberName(record: AnyRecord) {
  const member = memberOf(record)!; // Every staff record stands on one member.
  record.set({ member_name: `${member.text('firstname')} ${member.text('lastname')}`.trim() });
  if (!member.get('title')) member.set({ title: member.entity.initial.title }); // The operator's server wants one.
  const isConfirmed = [record, member].every(holder => (holder.get('password') || '') === (holder.get('confirm_password') || ''));
  if (!isConfirmed) void alert('Password must match confirmation', { title: 'Invalid data' });
  return isConfirmed;
}
