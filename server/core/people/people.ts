import { entityOf, lockOutText, relationOf, type Entity } from '../../../src/lib/entity';
import type { Database, Row } from '../../database';
import type { Person } from '../../person';
import { faultAt, Problem } from '../../problem';
import { erase, keepReserved, pointsAt, rightsTo, storedEntities, storedRow, type Caller, type EntityRules } from '../../records';
import type { Server } from '../../server';
import { refuseFields } from '../../session/fields';
import { faultOfPassword, hashPassword } from '../../session/passwords';
import { sql, tableOf } from '../../sql';

const fullName = `trim(coalesce(firstname, '') || ' ' || coalesce(lastname, ''))`;

export function describe({ user }: Person, { database }: Server): Partial<Person> {
  const { email = '', member_id } = storedRow(database, 'Core.User', user) ?? {};
  const [name] = database.column<string>(`SELECT ${fullName} FROM ${entityOf('Core.Member').table} WHERE id = ?`, [member_id ?? 0]);
  return { email, member: member_id ?? 0, name: name || email, isAdministrator: isAdministrator(database, user) };
}

export const userRules: EntityRules = {
  beforeSave({ values, before }, caller) {
    if (values.email) refuseTakenEmail(caller, values.email, before?.id);
    if (values.email && values.email.toLowerCase() !== before?.email?.toLowerCase()) refuseAwaitedEmail(caller, values, before);
    if (!values.password) return;
    refuseFields({ password: faultOfPassword(values.password) });
    values.password = hashPassword(values.password);
  },

  /** Staff see by the member whether somebody can sign in, and switch them on again there. People change their address there. */
  afterSave({ id, values, before }, caller) {
    const { server, database } = caller;
    const { active, member_id } = storedRow(database, 'Core.User', id)!;
    if (before && before.member_id !== member_id) switchOff(caller, before.member_id);
    const member = storedRow(database, 'Core.Member', member_id);
    if (!member) return;
    const isSwitched = !active !== !member.active;
    const isMoved = before && values.email && values.email !== before.email && isSameAddress(member.email, before.email);
    const changed = { ...(isSwitched && { active }), ...(isMoved && { email: values.email }) };
    if (isSwitched || isMoved) server.records('Core.Member').save(changed, member.id);
  },

  afterDelete: ({ member_id }, caller) => switchOff(caller, member_id),
};

/** Whoever has lost their login is not active any more, and can be invited again. */
function switchOff({ server, database }: Caller, member: number) {
  if (storedRow(database, 'Core.Member', member)?.active) server.records('Core.Member').save({ active: 0 }, member);
}

export const memberRules: EntityRules = {
  computed: { member_name: fullName },
  indexes: ['lastname', `${fullName} COLLATE NOCASE`],
  outlivesOwner: true,

  beforeSave(change, caller) {
    // A form that was opened before they registered sends "no login" along.
    keepReserved(['user_id'], change, caller);
    const { values, before } = change;
    const isChanged = (key: string) => values[key] !== undefined && (values[key] || null) !== (before![key] || null);
    // Switching a member off ends all their roles, and their codes and invitations go to that phone and that address.
    if (before && ['active', 'phone', 'email'].some(isChanged)) refuseMightier(caller, before.id);
  },

  afterSave({ values, before }, caller) {
    if (before && values.email && values.email !== before.email) followEmail(caller, before, values.email);
    if (before && values.active !== undefined && !values.active !== !before.active) followActive(caller, before, values.active);
  },

  beforeDelete({ id }, caller) {
    if (deletesLogin(caller)) refuseMightier(caller, id);
  },
  afterDelete({ user_id }, caller) {
    if (user_id && deletesLogin(caller)) erase(caller, 'Core.User', user_id);
  },
};

export const groupRules: EntityRules = {
  beforeSave({ values, before }) {
    const { admin, default: isDefault } = { ...before, ...values };
    if (admin && isDefault) throw faultAt('admin', 'Everybody is put into a default group. Please make another one for administrators.');
  },
};

/** Whoever locks themselves out cannot undo it, and nobody could let the last administrator back in. */
export function lockOutRules({ name }: Entity): EntityRules | undefined {
  if (!['Core.User', 'Core.Member', 'Core.Group'].includes(name)) return;
  const refuseLockOut = (_: unknown, { person, database }: Caller) => {
    if (!person) return;
    const [login, member] = [storedRow(database, 'Core.User', person.user), storedRow(database, 'Core.Member', person.member)];
    if (!login || login.active === 0 || member?.active === 0 || (person.member && !member)) throw lockOut();
    if (person.isAdministrator && !isAdministrator(database, person.user)) {
      throw new Problem(409, 'You cannot take away your own rights. Ask another administrator.');
    }
  };
  return { afterSave: refuseLockOut, afterDelete: refuseLockOut };
}

export const lockOut = () => new Problem(409, lockOutText);

/** Members, and the records that stand on one, take a password. It is their login's, and makes one where there is none. */
export function passwordRules(entity: Entity): EntityRules | undefined {
  const isMember = entity.name === 'Core.Member';
  if (!isMember && !standsOnMember(entity)) return;
  const passwords = new WeakMap<object, string>();
  return {
    beforeSave({ values }) {
      if (values.password) passwords.set(values, values.password);
      delete values.password;
      delete values.confirm_password;
    },
    afterSave({ id, values, before }, caller) {
      const [password, member] = [passwords.get(values), isMember ? id : (values.member_id ?? before?.member_id)];
      if (password && member) setPassword(caller, member, password, isMember ? 'email' : 'member_id.email');
    },
  };
}

/** Residents, staff and the like. */
export function roleRules(entity: Entity): EntityRules | undefined {
  if (!standsOnMember(entity)) return;
  return {
    computed: { member_name: { of: 'member_id', field: 'member_name' } },
    goesWith: ['member_id'],
    answer: (rows, { database }) =>
      addLastLogins(
        database,
        rows.flatMap(row => (row._member_id?.user_id ? [row._member_id] : [])),
      ),
    afterDelete({ member_id }, caller) {
      if (member_id && isRole(caller, entity) && !rolesOf(caller, member_id).length) endMember(caller, member_id);
    },
  };
}

const standsOnMember = (entity: Entity) =>
  entity.name !== 'Core.User' && Boolean(relationOf(entity, 'member_id')?.field.owned || entity.isMemberBacked);

/** SQL condition on logins: they administer the site. */
export const administers = () => pointsAt('Core.User', 'groups', sql`(SELECT id FROM ${tableOf('Core.Group')} WHERE admin = 1)`);

const isAdministrator = (database: Database, user: number) =>
  Boolean(database.get(sql`SELECT 1 FROM ${tableOf('Core.User')} WHERE id = ${user} AND ${administers()}`));

export const loginOf = ({ database }: Caller, member: number) =>
  database.get(sql`SELECT id, email FROM ${tableOf('Core.User')} WHERE member_id = ${member}`);

/** The member's address is the one to sign in with, unless the two were apart already. */
function followEmail(caller: Caller, member: Row, email: string) {
  const login = loginOf(caller, member.id);
  if (!login || !isSameAddress(login.email, member.email)) return;
  // Staff put two records of one person together: they remove one, and give its address to the other.
  if (caller.person?.member !== member.id) claimEmail(caller, email, login.id);
  caller.server.records('Core.User').save({ email }, login.id);
}

const isSameAddress = (one?: string, other?: string) => one?.toLowerCase() === other?.toLowerCase();

function followActive(caller: Caller, member: Row, active: unknown) {
  const login = loginOf(caller, member.id);
  if (login) caller.server.records('Core.User').save({ active: active ? 1 : 0 }, login.id);
}

function setPassword(caller: Caller, member: number, password: string, emailKey: string) {
  const login = loginOf(caller, member);
  refuseMightier(caller, member);
  if (login) return void caller.server.records('Core.User').save({ password }, login.id);
  makeLogin(caller, member, password, emailKey);
}

/** Without a password nobody gets in before one has been chosen through a reset link. */
export function makeLogin(caller: Caller, member: number, password?: string, emailKey?: string) {
  const { email, active } = storedRow(caller.database, 'Core.Member', member)!;
  claimEmail(caller, email, undefined, emailKey);
  const groups = caller.database.column(sql`SELECT id FROM ${tableOf('Core.Group')} WHERE "default" = 1 AND admin = 0`);
  caller.server.records('Core.User').save({ email, password, active, groups, member_id: member });
}

/** Somebody who looks after a resident must not take over that person's other roles by setting their password. */
export function refuseMightier(caller: Caller, member: number) {
  if (caller.mayDoAnything || caller.person?.member === member) return;
  const hasOtherRole = rolesOf(caller, member).some(({ entity, id }) => rightsTo(caller, entity, id) !== 'all');
  if (hasOtherRole || isAdministrator(caller.database, loginOf(caller, member)?.id ?? 0)) {
    throw new Problem(403, 'This login has other roles too. Only an administrator may change it.');
  }
}

const isRole = ({ server }: Caller, entity: Entity) => standsOnMember(entity) && !server.rulesOf(entity).all('isNoRole').length;

export const rolesOf = (caller: Caller, member: number) =>
  storedEntities()
    .filter(entity => isRole(caller, entity))
    .flatMap(entity =>
      caller.database.column(sql`SELECT id FROM ${tableOf(entity)} WHERE member_id = ${member}`).map(id => ({ entity, id })),
    );

const deletesLogin = ({ headers }: Caller) => Number(headers.get('x-member-delete')) > 0;

/**
 * Deletes the member whose last role has ended, and their login too if that is asked for. Only administrators find a member without a role:
 * left behind by staff, they could not join a team or move in again, since their address would be taken.
 */
function endMember(caller: Caller, member: number) {
  const isFound = caller.mayDoAnything || isAdministrator(caller.database, loginOf(caller, member)?.id ?? 0);
  if (deletesLogin(caller) || !isFound) erase(caller, 'Core.Member', member);
}

/** Refuses an address for a new login, or an invitation to one, while somebody signs in with it. A login that a deleted person has left makes way: no list shows it. */
export function claimEmail(caller: Caller, email: string, user = 0, key?: string) {
  const isLeft = sql`email = ${email} AND id != ${user} AND member_id IS NULL AND NOT ${administers()}`;
  for (const id of caller.database.column<number>(sql`SELECT id FROM ${tableOf('Core.User')} WHERE ${isLeft}`)) {
    erase(caller.server.system, 'Core.User', id);
  }
  refuseTakenEmail(caller, email, user, key);
}

function refuseTakenEmail({ database }: Caller, email: string, user = 0, key = 'email') {
  if (database.get(sql`SELECT 1 FROM ${tableOf('Core.User')} WHERE email = ${email} AND id != ${user}`)) throw emailInUse(key);
}

/** The address of a resident or staff member who has no login yet is kept for them: their invitation would fail otherwise. */
function refuseAwaitedEmail(caller: Caller, { email, member_id, password }: Row, before?: Row) {
  const isInvitedThemselves = !before && member_id && !password;
  if (isInvitedThemselves) return;
  const others = sql`email = ${email} AND user_id IS NULL AND id != ${member_id ?? 0}`;
  const waiting = caller.database.column<number>(sql`SELECT id FROM ${tableOf('Core.Member')} WHERE ${others}`);
  if (waiting.some(member => rolesOf(caller, member).length)) throw emailInUse('email');
}

const emailInUse = (key: string) => faultAt(key, 'This email address is already in use.');

function addLastLogins(database: Database, members: readonly Row[]) {
  if (!members.length) return;
  const rest = sql`FROM ${tableOf('Core.User')} WHERE id IN ${members.map(({ user_id }) => user_id)} AND logged_in IS NOT NULL`;
  const times = new Map(database.tuples([sql`id`, sql`logged_in`], rest) as [number, string][]);
  for (const member of members) if (times.has(member.user_id)) member._user_last_login = times.get(member.user_id);
}
