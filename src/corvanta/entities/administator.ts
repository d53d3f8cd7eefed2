import { entity } from '../../lib/entity';
import { person } from '../shared-fields';

/** Somebody who runs the platform. The name is spelt so in every address, event and message. */
export const Administator = entity({
  display: 'member_name',
  fields: person,
  admin: { member: true },
});
