/*
 * Declares a region, which everybody may read and corporate alone may write. The administration
 * requires its name, the field itself does not.
 */
import { entity, many, text } from '../../lib/entity';

export const Region = entity({
  display: 'name',
  fields: {
    name: text({ length: [1, 64] }),
    has_portfolios: many('Corvanta.Portfolio', { label: 'Has portfolio' }),
    universitys: many('Corvanta.University', { label: 'University' }),
  },
  access: { read: ['everybody'], write: { corporate: 'all' } },
  admin: { requires: ['name'] },
});
