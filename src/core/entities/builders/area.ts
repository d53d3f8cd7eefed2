import { entity, number, text } from '../../../lib/entity';

/** A labelled column, for multi area builders. */
export const Area = entity({
  display: 'label',
  fields: {
    label: text(),
    column: number({ initial: 0, pattern: 'digits' }),
  },
  admin: { columns: ['label', 'column'], filters: [], staysAfterEdit: true },
});
