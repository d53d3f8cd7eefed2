/*
 * Describes a currency by a required code, name and decimal format, for people who are signed in.
 * The administration is limited to creating and editing, and a new currency starts active with the
 * format 0.00.
 */
import { entity, flag, number, text } from '../../../lib/entity';

export const Currency = entity({
  display: 'name',
  titled: true,
  fields: {
    is_active: flag({ initial: 1, tip: 'Is this currency active or not?' }),
    code: text({ required: true, tip: 'The code or abbreviation used for this currency' }),
    name: text({ required: true, tip: 'The name used for this currency' }),
    format: text({ initial: '0.00', required: true, tip: 'The decimal format used for this currency' }),
    cost_id: number({ control: false }),
  },
  access: { read: ['signedIn'] },
  local: {},
  admin: { only: ['create', 'edit'], columns: ['name', 'code', 'format', 'is_active'], filters: [], staysAfterEdit: true },
});
