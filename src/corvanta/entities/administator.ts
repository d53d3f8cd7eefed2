import { entity } from '../../lib/entity';
import { person } from '../shared-fields';

/** Spelt so in every address, event and message. */
export const Administator = entity({
  display: 'member_name',
  fields: person,
  admin: { member: true },
});
