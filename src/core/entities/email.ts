import { entity, flag, one, text } from '../../lib/entity';

/** An email that a feature sends. */
export const Email = entity({
  display: 'name',
  fields: {
    plugin_id: one('Core.Plugin', { pattern: 'digits', label: 'Plugin id', tip: 'The id of the plugin this email was created from' }),
    system: flag({ initial: 0 }),
    name: text({ tip: 'The name or label of the email used to identify it' }),
    description: text({ tip: 'The description of the email' }),
    subject: text({ tip: 'The subject line of the email' }),
    text: text({ tip: 'The text version of the email' }),
    html: text({ tip: 'The html version of the email' }),
    vars: text(),
  },
  local: {},
});
