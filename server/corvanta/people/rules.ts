import { entityOf, validators, type Entity } from '../../../src/lib/entity';
import { administers, lockOut, refuseMightier, rolesOf } from '../../core/people/people';
import type { Row } from '../../database';
import { faultAt, Problem } from '../../problem';
import { insertRow, keepReserved, rightsTo, storedRow, tiesOf, type Caller, type EntityRules, type RulesByEntity } from '../../records';
import { column, sql, tableOf } from '../../sql';
import { reopenLogin } from '../residents/leases';

/** With these, somebody who merely looks after a person could read their notifications, or change how they sign in. */
const pushTokens = ['token', 'endpoint_arn'];
const waysIn = ['facebook', 'google', 'linkedin', 'foreign_key', 'two_factor_auth_enabled'];

const deletedByMember: string[] = ['Corvanta.Student', 'Corvanta.PropertyManager'];

const onlyForOwner =
  (key: string) =>
  ({ mayDoAnything, person }: Caller) =>
    mayDoAnything ? column(key) : sql`CASE id WHEN ${person?.member} THEN ${column(key)} END`;

export const peopleRules: RulesByEntity = {
  'Core.User': {
    // Whoever was invited, or had no login yet, gets theirs after they became an administrator.
    afterSave({ values: { member_id, groups }, before }, caller) {
      const isNewHere = member_id && member_id !== before?.member_id;
      if (isNewHere && caller.server.records('Corvanta.Administator').count({ member_id })) setAdministering(caller, member_id, true);
      if (groups || isNewHere) listAdministrators(caller);
    },
  },

  'Core.Group': {
    afterSave: (_, caller) => listAdministrators(caller),
    afterDelete: (_, caller) => listAdministrators(caller),
  },

  'Core.Member': {
    access: {
      read: [
        {
          propertyStaff: ['title', 'firstname', 'lastname', 'member_name', 'email', 'phone', 'image', 'active', 'user_id'],
          fellowAttendee: ['firstname'],
        },
      ],
    },
    // Hidden where they are read: taken out of the answer, they could still be spelled out with filters.
    computed: Object.fromEntries(pushTokens.map(key => [key, onlyForOwner(key)])),
    beforeSave(change, caller) {
      if (change.before?.id !== caller.person?.member) keepReserved([...pushTokens, ...waysIn], change, caller);
    },
    // A resident or a property manager is deleted by their member.
    mayDelete({ id }, caller) {
      const [role] = rolesOf(caller, id);
      if (!role || !deletedByMember.includes(role.entity.name) || rightsTo(caller, role.entity, role.id) !== 'all') return false;
      refuseMightier(caller, id);
      return true;
    },
    /** It takes their roles along, and whoever deletes a resident does not mean the manager that the same person is. */
    beforeDelete({ id }, caller) {
      if (rolesOf(caller, id).length < 2) return;
      throw new Problem(403, 'This person has several roles here. Please delete the roles that are to end, and the person last.');
    },
  },

  'Corvanta.TeamMember': {
    // Staff learn at once that an address belongs to another portfolio, although they may not read who has it.
    filters: {
      CoreUser_email: {
        reads: ['portfolio_id'],
        where: email => sql`member_id IN (SELECT member_id FROM ${tableOf('Core.User')} WHERE email = ${email})`,
      },
    },
    // Removed from their last property, a person is deleted: so the ids name them all, also those that the caller may not see.
    answer(rows, caller) {
      const listed = rows.filter(row => row.propertys);
      if (!listed.length) return;
      const ties = tiesOf(
        caller,
        entityOf('Corvanta.TeamMember'),
        'propertys',
        listed.map(({ id }) => id),
      );
      const byMember = new Map<number, number[]>(listed.map(({ id }) => [id, []]));
      for (const [member, property] of ties) byMember.get(member!)!.push(property!);
      for (const row of listed) row.propertys = byMember.get(row.id);
    },
  },

  'Corvanta.Administator': {
    afterSave({ values, before }, caller) {
      if (values.member_id === undefined || values.member_id === before?.member_id) return;
      setAdministering(caller, values.member_id, true);
      setAdministering(caller, before?.member_id, false);
    },
    afterDelete({ member_id }, caller) {
      setAdministering(caller, member_id, false);
    },
  },
};

/** Residents, staff and the like. Making and removing their logins is Core's business. */
export const roleRules = (entity: Entity): EntityRules | undefined =>
  entity.featureName !== 'Corvanta' || !entity.isMemberBacked
    ? undefined
    : {
        beforeSave({ values, before, sent }, caller) {
          const isNewMember = !before && !Number(sent.member_id) && !sent._member_id?.id;
          const password = sent.password || sent._member_id?.password;
          // Without the field at all it is an invitation: the person sets their own password.
          if (sent.password || (isNewMember && 'password' in sent)) refuseWeakPassword(password);
          if (values.member_id && values.member_id !== before?.member_id) refuseSecondRecord(caller, entity, values.member_id);
        },
        afterSave: ({ values, before }, caller) => reopenLogin(caller, values.member_id ?? before?.member_id),
        beforeDelete({ member_id }, { person }) {
          if (member_id && member_id === person?.member) throw lockOut();
        },
      };

function refuseWeakPassword(password: unknown) {
  const fault = validators.requiredPasswordIfNew(password, { key: 'password', label: 'Password', values: {} });
  if (fault) throw new Problem(422, 'Please check your form.', { errors: { password: fault } });
}

function refuseSecondRecord({ database }: Caller, entity: Entity, member: number) {
  if (!database.get(sql`SELECT 1 FROM ${tableOf(entity)} WHERE member_id = ${member}`)) return;
  throw faultAt('member_id', `This member has the role ${entity.label} already.`);
}

/** The right itself comes from the login's groups, so the record keeps those in step. */
function setAdministering({ database, server, person }: Caller, member: number | undefined, isAdministering: boolean) {
  const user = member && storedRow(database, 'Core.Member', member)?.user_id;
  if (!user) return;
  if (!isAdministering && user === person?.user) throw new Problem(409, 'You cannot take away your own rights. Ask another administrator.');
  const users = server.records('Core.User');
  const others = users
    .get(user, 'groups')
    ._groups.filter((group: Row) => !group.admin)
    .map((group: Row) => group.id);
  const administering = isAdministering ? server.records('Core.Group').first({ admin: 1, sort: 'id' }) : undefined;
  users.save({ groups: administering ? [...others, administering.id] : others }, user);
}

/** The forms of logins and groups give the right and take it away too, and the list of administrators follows them. */
function listAdministrators(caller: Caller) {
  const { database, server } = caller;
  const [logins, listed] = [tableOf('Core.User'), tableOf('Corvanta.Administator')];
  const former = sql`SELECT member_id FROM ${logins} WHERE member_id IN (SELECT member_id FROM ${listed}) AND NOT ${administers()}`;
  server.records('Corvanta.Administator').remove(database.column(sql`SELECT id FROM ${listed} WHERE member_id IN (${former})`));
  const all = sql`SELECT member_id FROM ${logins} WHERE member_id IS NOT NULL AND ${administers()}`;
  const missing = database.column<number>(sql`${all} EXCEPT SELECT member_id FROM ${listed}`);
  for (const member_id of missing) {
    insertRow(database, 'Corvanta.Administator', { member_id });
    reopenLogin(caller, member_id);
  }
}
