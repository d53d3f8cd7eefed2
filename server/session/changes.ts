import { relationOf, type Entity } from '../../src/lib/entity';
import type { Database } from '../database';
import type { EntityRules } from '../records';
import { dropCode } from './codes';
import { closeSessionsOf } from './sessions';

/** A new password ends every session of its account, but for the one that set it. */
export function passwordEndsSessions(entity: Entity): EntityRules | undefined {
  const isUser = entity.name === 'Core.User';
  if (!isUser && entity.name !== 'Core.Member' && !relationOf(entity, 'member_id')) return;
  return {
    afterSave({ id, sent, before }, caller) {
      // A member's password reaches the account through the server's own hands, which do not know whose request it is.
      if (!before || !sent.password || (isUser && caller === caller.server.system)) return;
      const user = isUser ? id : userOf(caller.database, entity.name === 'Core.Member' ? id : before.member_id);
      if (user && (isUser || entity.fields.password)) closeSessionsOf(caller.database, user, caller.person?.session);
    },
  };
}

/** A link that went to a mistyped address, or was asked for before the password changed, opens nothing any more. */
export const resetLinkRules: EntityRules = {
  afterSave({ id, values, before }, { database }) {
    if (before && (values.password || (values.email && values.email !== before.email))) dropCode(database, 'reset', id);
  },
};

export const switchingOffRules: EntityRules = {
  afterSave({ id, values, before }, { database }) {
    const isSwitchedOff = (key: string) => before?.[key] && values[key] !== undefined && !values[key];
    // This is also how somebody who has lost their phone is helped: they set it up anew.
    if (isSwitchedOff('two_factor_auth_enabled')) database.run('DELETE FROM second_factors WHERE user = ?', [userOf(database, id) ?? 0]);
    if (isSwitchedOff('active')) lockOut(database, id);
  },
};

/** Ends the member's sessions and drops an open invitation, so that neither brings them back. */
function lockOut(database: Database, member: number) {
  closeSessionsOf(database, userOf(database, member) ?? 0);
  dropCode(database, 'invitation', member);
}

const userOf = (database: Database, member: number | null) =>
  database.column('SELECT id FROM plugin_core_users WHERE member_id = ?', [member])[0];
