import { choice, datetime, entity, flag, longText, number, text } from '../../../lib/entity';
import { recordVersion } from '../../record-version';

const networks = ['Facebook', 'Google', 'Instagram', 'LinkedIn', 'Pinterest', 'Twitter', 'Vimeo', 'YouTube'];
const socialNetworkEnum = networks.map((option, index) => ({ value: String(index + 1), option }));

/** A message that an administrator has yet to post on a social network. */
export const SocialTodoMessage = entity({
  display: 'social_message',
  fields: {
    is_active: flag({ initial: 1, label: 'Is Active', tip: 'Is this message still to be posted?' }),
    social_message: longText(),
    plugin_id: number({ pattern: 'digits', among: 'Core.Plugin', label: 'Plugin' }),
    /** With `foreign_entity`: the record that the message is about. */
    foreign_key: number({ pattern: 'digits' }),
    foreign_entity: text({ length: [0, 255] }),
    published: datetime({ dayFirst: true }),
    social_network: choice(socialNetworkEnum, { isOpen: true }),
    _version: recordVersion,
  },
  local: {},
  admin: {
    columns: ['social_message', 'social_network', 'published', 'is_active'],
    filters: ['plugin_id', 'foreign_key'],
    editCancel: false,
  },
});
