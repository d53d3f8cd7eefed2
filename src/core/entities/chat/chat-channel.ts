import { choice, entity, flag, image, many, one, text } from '../../../lib/entity';
import { chatChannelTypeEnum } from '../../values';

/** A named conversation. The chat deletes one by switching it off. */
export const ChatChannel = entity({
  display: 'name',
  fields: {
    is_active: flag({ initial: 1, label: 'Is Active', tip: 'Is this chat channel active or not?' }),
    name: text({ required: true }),
    avatar: image({ tip: 'The Avatar for your chat channel' }),
    type: choice(chatChannelTypeEnum, { required: true }),
    participants: many('Core.ChatParticipant', { through: 'Core.ChatChannelParticipant', label: 'Participant' }),
    messages: many('Core.ChatMessage', { far: 'chat_channel_id', label: 'Message', control: 'PepperBox' }),
    chat_channel_participants: many('Core.ChatChannelParticipant', {
      owned: true,
      control: false,
      far: 'chat_channel_id',
      label: 'Participants',
      controlOptions: { pick: 'participant_id' },
    }),
    last_message: one('Core.ChatMessage', { computed: true, far: false }),
  },
  access: { read: ['chatAudience'], write: { chatWriter: 'all' } },
  admin: {
    columns: ['name', 'is_active'],
    filters: ['name', 'type', 'participants', 'messages'],
    expand: ['participants', 'messages', 'avatar'],
  },
});
