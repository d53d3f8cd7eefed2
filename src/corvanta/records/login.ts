/*
 * Turns the roles listed in the answer to a login or a reset into records. Both classes run the
 * same handler on `sync`; it replaces the entries within the answer and fills `memberRecords`,
 * which is emptied after a logout.
 */
import { baseOf, behave, blank, vent, type AnyRecord, type Settable } from '../../lib/data';
import { config } from '../../lib/config';
import { findEntity, type Row } from '../../lib/entity';

/** What the last login said that its member is, by entity: "Student", "CorporateManager". */
export const memberRecords = new Map<string, AnyRecord>();

export class UserLogin extends baseOf('Corvanta.UserLogin') {
  constructor(values?: Settable<'Corvanta.UserLogin'>) {
    super(values);
    this.on('sync', bindIsMemberModels);
  }
}

export class UserForgot extends baseOf('Corvanta.UserForgot') {
  constructor(values?: Settable<'Corvanta.UserForgot'>) {
    // `values` is spread last, so a password given by the caller wins over the placeholder.
    super({ password: config.resetPlaceholder, ...values });
    this.on('sync', bindIsMemberModels);
  }
}

/** An entry that names no entity of the product stays the plain data that it is. */
function bindIsMemberModels(request: AnyRecord) {
  const member: Row | undefined = request.attributes._member;
  if (!member?._is_members) return;
  member._is_members = member._is_members.map((entry: Row) => {
    const entity = findEntity(`Corvanta.${entry.is_member_model}`);
    if (!entity) return entry;
    // Each call clones the entry, so the two records made from it share no nested data.
    const recordOfEntry = () => blank.record(entity).set(structuredClone(entry), { fromServer: true });
    // Keyed by entity: of two entries for the same one, the later stays in the map, while the
    // answer keeps both.
    memberRecords.set(entity.entityName, recordOfEntry());
    return recordOfEntry();
  });
}

declare module '../../lib/data/types' {
  interface Behaviours {
    'Corvanta.UserLogin': UserLogin;
    'Corvanta.UserForgot': UserForgot;
  }
}
behave('Corvanta.UserLogin', UserLogin);
behave('Corvanta.UserForgot', UserForgot);
vent.on('trigger:logout:after', () => memberRecords.clear());
