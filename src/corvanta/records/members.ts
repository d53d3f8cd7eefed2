import type { AnyRecord } from '../../lib/data';
import { session } from '../../lib/session';
import { alert } from '../../lib/views';

export const getMember = () => session.member;

/** Makes a staff record ready to be saved, and answers whether it may be. */
export function expandCoreMemberName(record: AnyRecord) {
  const member = record.related('member_id') as AnyRecord; // Every staff record stands on one member.
  record.set({ member_name: `${member.get('firstname')} ${member.get('lastname')}` });
  // The product has no use for titles, but the operator's server wants one.
  member.set({ title: 'Mr' });
  const isConfirmed = (member.get('password') || '') === (member.get('confirm_password') || '');
  if (!isConfirmed) void alert('Password must match confirmation', { title: 'Invalid data' });
  return isConfirmed;
}
