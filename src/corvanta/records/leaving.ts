// The end of what somebody is here: a resident, one of the staff, a manager. Whoever is more than that keeps member and login.
import { blank, quietly, unlessClosed, unlessRefused, type AnyQuery, type AnyRecord, type RecordOf } from '../../lib/data';
import { allEntities, compareIds, entityOf, type Entity, type Row } from '../../lib/entity';
import '../late-definitions';
import { nameAndPlace } from '../state/name-and-place';
import { afterLease } from '../values';
import { memberOf } from './members';

const withLogin = 'and can no longer log in unless they have another role here';

/** What the deletion of a person who signs in comes to. */
export const lossOfLogin = ({ displayText }: AnyRecord) => `${displayText} will be deleted, ${withLogin}.`;

/** The same for a resident. Only the removal on their own page takes their login, which no list shows to staff once they are gone. */
export const lossOfResident = (resident: RecordOf<'Corvanta.Student'>, { takesLogin = false } = {}) =>
  `${withHistory(resident)}, ${takesLogin ? withLogin : 'but not their login'}.\n` +
  // Nothing would be left by which an import knows them: a list that still names them brings them back.
  'If they have moved out or died, end their lease instead.';

/** Nobody else would think of the refund, nor of the notes on alerts: after an assault the police ask for them. */
export const withHistory = (resident: RecordOf<'Corvanta.Student'>) =>
  `${nameAndPlace(resident)} will be deleted with their audit log and any paid tickets`;

/** Deletes an account, and its person's login with it. */
export const destroyWithLogin = async <R extends AnyRecord>(account: R) =>
  account.destroy({ deleteUser: !(await hasOtherRole(account)) }) as Promise<R>;

/** Deletes the person behind an account, and then the account, which may have gone with them. */
export async function destroyWithMember<R extends AnyRecord>(account: R, options?: { deleteUser: boolean }): Promise<R> {
  if (await hasOtherRole(account)) return account.destroy();
  // A server may keep somebody who has other roles too, and the one role still ends.
  await memberOf(account)?.copy().destroy(options).catch(unlessClosed);
  return account.destroy(options);
}

const hasOtherRole = async (account: AnyRecord) => (await sameMemberAs(account, rolesBut(account.entity))).length > 0;

/** Whoever works here may live here, too, and answers welfare checks with the same login. */
export async function livesHere(account: AnyRecord) {
  const residents = await sameMemberAs(account, [entityOf('Corvanta.Student')]);
  return residents.some(resident => !afterLease(resident));
}

/** Whether an address is that of somebody who is more here than a resident. */
export async function worksHere(email: string) {
  const found = await visible(rolesBut(entityOf('Corvanta.Student')), { params: { Member_email: email }, expand: ['member_id'] });
  return found.some(account => memberOf(account)?.text('email').toLowerCase() === email.toLowerCase());
}

const rolesBut = (one: Entity) =>
  allEntities().filter(entity => entity.featureName === 'Corvanta' && entity.isMemberBacked && entity !== one);

async function sameMemberAs(account: AnyRecord, roles: readonly Entity[]) {
  const member_id = account.get('member_id');
  if (!member_id) return [];
  const found = await visible(roles, { where: { member_id } as Row });
  return found.filter(role => compareIds(role.get('member_id'), member_id)); // A filter that the server does not know finds anybody.
}

/** What whoever is signed in may see. The server has to look after the rest. */
async function visible(roles: readonly Entity[], query: AnyQuery) {
  const found = await Promise.all(roles.map(role => blank.list(role).fetch(query, quietly).catch(unlessRefused)));
  return found.flatMap(list => list?.models ?? []);
}
