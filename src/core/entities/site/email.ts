import { entity, flag, longText, one, text } from '../../../lib/entity';

/** An email that a feature sends. */
export const Email = entity({
  display: 'name',
  fields: {
    plugin_id: one('Core.Plugin', {
      pattern: 'digits',
      control: 'TextField',
      controlOptions: { fieldType: 'number' },
      label: 'Plugin id',
      tip: 'The id of the plugin this email was created from',
    }),
    system: flag({ initial: 0, control: 'HiddenField' }),
    name: text({ tip: 'The name or label of the email used to identify it' }),
    description: text({ tip: 'The description of the email' }),
    subject: text({ tip: 'The subject line of the email' }),
    text: longText({ tip: 'The text version of the email' }),
    html: longText({ tip: 'The html version of the email' }),
    vars: text({ control: false }),
  },
  local: {},
  admin: { only: ['edit'], columns: ['name', 'subject'], filters: [], editCancel: false },
});
