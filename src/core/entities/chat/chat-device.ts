import { entity, one, text } from '../../../lib/entity';

/** A device of a participant. The client only administers these. */
export const ChatDevice = entity({
  display: 'websocket_id',
  titled: true,
  fields: {
    websocket_id: text({ label: 'Websocket Id' }),
    fingerprint: text(),
    chat_participant_id: one('Core.ChatParticipant'),
  },
  admin: { columns: ['websocket_id', 'fingerprint'], filters: ['chat_participant_id'], expand: ['chat_participant_id'] },
});
