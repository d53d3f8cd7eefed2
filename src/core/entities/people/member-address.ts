/*
 * Describes a postal address that belongs to a member, who may read it and write all its fields
 * under the `self` rules.
 */
import { entity, flag, longText, one, text } from '../../../lib/entity';

/**
 * Member's own `self` write list includes `member_addresss`, so look at both entities before
 * narrowing access here.
 */
export const MemberAddress = entity({
  display: 'address',
  fields: {
    address_type: text(),
    default: flag({ initial: 0 }),
    address: text(),
    address_2: text(),
    suburb: text(),
    state: text(),
    postcode: text(),
    country: one('Core.Country', { keeps: 'addresses lie in it' }),
    notes: longText(),
    authority_to_leave: flag({ initial: 0, tip: 'Deliveries may be left at this address unattended' }),
    member_id: one('Core.Member'),
  },
  access: { read: ['self'], write: { self: 'all' } },
  local: {},
  admin: {
    columns: ['address', 'suburb', 'postcode', 'member_id'],
    toldApartBy: ['member_id'],
    filters: ['address', 'member_id'],
    editCancel: false,
  },
});
