import { entity, file, flag, longText, one, text } from '../../../lib/entity';

/** One message of a channel; without a sender, a message of the system. The chat deletes one by switching it off. */
export const ChatMessage = entity({
  display: 'message',
  titled: true,
  fields: {
    is_active: flag({ initial: 1, tip: 'Is this chat message active or not?' }),
    /** Markdown, escaped for markup, with emoji as ":codes:". Of a file message, the file's name. */
    message: longText({ isEscaped: true }),
    file: file(),
    /** Given by the sender, so that the message is known before it has an id. */
    uuid: text({ control: false, length: [1, 255] }),
    chat_channel_id: one('Core.ChatChannel'),
    chat_participant_id: one('Core.ChatParticipant'),
  },
  access: {
    read: ['chatAudience', { chatAudienceOfDeleted: ['uuid', 'is_active', 'chat_channel_id'] }],
    write: { chatWriter: 'all' },
  },
  admin: {
    columns: ['message', 'is_active'],
    toldApartBy: ['chat_channel_id', 'created'],
    filters: ['chat_channel_id', 'chat_participant_id'],
    expand: ['chat_channel_id', 'chat_participant_id', 'file'],
    extension: () => import('../../chat/message-administration'),
  },
});
