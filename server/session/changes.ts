import { relationOf, type Entity } from '../../src/lib/entity';
import type { Database, Row } from '../database';
import type { EntityRules } from '../records';
import { dropCode } from './codes';
import { closeSessionsOf } from './sessions';
import { dropFactor, followPhone } from './two-factor';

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

export const accountRules: EntityRules = {
  afterSave({ id, values, before }, { database }) {
    // A link that went to a mistyped address, or was asked for before the password changed, opens nothing any more.
    if (before && (values.password || (values.email && values.email !== before.email))) dropCode(database, 'reset', id);
    if (values.password) dropCode(database, 'invitation', before?.member_id ?? values.member_id);
    const isOff = isLost('active', values, before);
    // The app names the member with every request: parted from them, it would be refused from then on.
    if (isOff || isLost('member_id', values, before)) closeSessionsOf(database, id);
    if (isOff) dropCode(database, 'confirmation', id); // This link would switch the account on again.
  },
  beforeDelete: ({ id }, { database }) => closeSessionsOf(database, id),
};

export const memberRules: EntityRules = {
  afterSave({ id, values, before }, { database, mayDoAnything, person }) {
    // Staff change the phones of those whom they look after, and must not get their codes.
    const isOwn = mayDoAnything || person?.member === id;
    if (before && values.phone && isOwn) followPhone(database, userOf(database, id), before.phone, values.phone);
    if (isLost('two_factor_auth_enabled', values, before)) dropFactor(database, userOf(database, id));
    if (isLost('user_id', values, before)) closeSessionsOf(database, before!.user_id);
    // Their login is switched off along with them.
    if (isLost('active', values, before)) dropCode(database, 'invitation', id);
  },
  /** Their login may stay, but the app would go on showing them a person who is no more. */
  beforeDelete({ id }, { database }) {
    closeSessionsOf(database, userOf(database, id));
    dropCode(database, 'invitation', id);
  },
};

/** Whether what was set is switched off, or has made way for another value. */
const isLost = (key: string, values: Row, before?: Row) => before?.[key] && values[key] !== undefined && values[key] !== before[key];

/** The member's login; 0 without one. */
const userOf = (database: Database, member: number | null) =>
  database.column('SELECT id FROM plugin_core_users WHERE member_id = ?', [member])[0] ?? 0;
