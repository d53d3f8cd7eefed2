import { entity, flag, one } from '../../../lib/entity';

/** A membership: one participant's standing in one channel. It is switched off when they leave or are kicked. */
export const ChatChannelParticipant = entity({
  label: 'Participant',
  titled: true,
  fields: {
    chat_channel_id: one('Core.ChatChannel'),
    participant_id: one('Core.ChatParticipant', { label: 'Participant' }),
    is_owner: flag({ initial: 0 }),
    is_admin: flag({ initial: 0 }),
    is_starred: flag({ initial: 0 }),
    is_active: flag({ initial: 1 }),
    is_muted: flag({ initial: 0 }),
  },
  access: { read: ['chatAudience', 'chatWriter'], write: { chatWriter: 'all' } },
  admin: false,
});
