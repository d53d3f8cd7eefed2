import { action, type AnyRecord } from '../../lib/data';
import type { Id } from '../../lib/entity';
import { session } from '../../lib/session';
import { alert } from '../../lib/views';

export const getMember = () => session.member;

/** For residents, staff and team members alike. */
export const resendRegistrationEmail = action<{ member_id: Id }>({ path: '/custom/corvanta/corvantastudent/resend_registration_email' });

/** Makes a staff record ready to be saved, and answers whether it may be. */
export function expandCoreMemberName(record: AnyRecord) {
  const member = record.related('member_id') as AnyRecord; // Every staff record stands on one member.
  record.set({ member_name: `${member.get('firstname')} ${member.get('lastname')}` });
  // The product has no use for titles, but the operator's server wants one.
  member.set({ title: 'Mr' });
  const isConfirmed = [record, member].every(holder => (holder.get('password') || '') === (holder.get('confirm_password') || ''));
  if (!isConfirmed) void alert('Password must match confirmation', { title: 'Invalid data' });
  return isConfirmed;
}
