import { entity, flag, one } from '../../../lib/entity';

/** A membership: one participant's standing in one channel. It is switched off when they leave or are kicked. */
export const ChatChannelParticipant = entity({
  label: 'Participant',
  fields: {
    chat_channel_id: one('Core.ChatChannel', { label: 'Chat Channel' }),
    participant_id: one('Core.ChatParticipant', { label: 'Participant' }),
    is_owner: flag({ initial: 0, label: 'Is Owner' }),
    is_admin: flag({ initial: 0, label: 'Is Admin' }),
    is_starred: flag({ initial: 0, label: 'Is Starred' }),
    is_active: flag({ initial: 1, label: 'Is Active' }),
    is_muted: flag({ initial: 0, label: 'Is Muted' }),
  },
  access: { read: ['chatAudience', 'chatWriter'], write: { chatWriter: 'all' } },
  admin: false,
});
