import { entity, flag, number, text } from '../../../lib/entity';

const wholeNumber = { required: true, pattern: 'digits' } as const;

/** A script that the server runs again and again. For administrators only. */
export const ShellTask = entity({
  display: 'shellname',
  fields: {
    description: text({ required: true }),
    plugin_id: number({ ...wholeNumber, label: 'Plugin Id' }),
    shellname: text({ required: true }),
    interval: number(wholeNumber),
    day: number(wholeNumber),
    active: flag({ initial: 0 }),
  },
  admin: { filters: [] },
});
