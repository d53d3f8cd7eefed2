/*
 * Wires the people rules into the server. Some are bound to one entity by name; the three under
 * everyEntity are built for whichever entity is passed and return undefined where they do not
 * apply.
 */
import { relationOf } from '../../../src/lib/entity';
import type { ServerFeature } from '../../feature';
import { always, sql } from '../../sql';
import { describe, groupRules, lockOutRules, memberRules, passwordRules, roleRules, userRules } from './people';

export const people: ServerFeature = {
  describe,
  scopes: {
    signedIn: () => always,

    // The first match wins: an entity with both relations goes by member_id, and one with neither
    // gets undefined.
    self({ user, member }, entity) {
      if (entity.name === 'Core.User') return sql`id = ${user}`;
      if (entity.name === 'Core.Member') return sql`id = ${member}`;
      if (relationOf(entity, 'member_id')) return sql`member_id = ${member}`;
      if (relationOf(entity, 'user_id')) return sql`user_id = ${user}`;
    },
  },
  publicScopes: { everybody: () => always },
  audiences: { members: () => true, administrators: person => person.isAdministrator },
  entities: {
    'Core.User': userRules,
    'Core.Member': memberRules,
    'Core.MemberAddress': { goesWith: ['member_id'] },
    'Core.Group': groupRules,
    'Core.Redirect': { goesWith: ['redirect'] },
  },
  everyEntity: entity => [passwordRules(entity), roleRules(entity), lockOutRules(entity)],
};
