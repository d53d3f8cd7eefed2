import type { AnyRecord } from '../data';
import { compareIds } from '../entity';
import { session } from './session';

/** Whether the record is the person who is signed in: their login, their member or one of their roles. */
export function isOwnAccount({ entity, id, attributes }: AnyRecord) {
  const { user, member } = session;
  if (entity.name === 'Core.User') return !!user.id && compareIds(id, user.id);
  const theirs = entity.name === 'Core.Member' ? id : entity.isMemberBacked && attributes.member_id;
  return !!member.id && compareIds(theirs, member.id);
}
