/*
 * Declares the record by which a member takes part in the chat, with its fields, its links to
 * messages, devices and channels, and who may read or write what. The shared `person` fields are
 * spread in first, so that the `member_id` below can replace theirs and be required only while the
 * participant is active.
 */
import { entity, flag, isOn, many, one, text } from '../../../lib/entity';
import { person } from '../../role-fields';

/**
 * What participants may change about themselves. `is_active` and `member_id` are not among them,
 * so `self` gives no right to write those. The `notify_` fields are also missing from what
 * `chatAudience` may read.
 */
const settings = ['screen_name', 'show_name', 'notify_mentions', 'notify_direct', 'notify_private', 'notify_public'] as const;

/** The chat identity of a member. */
export const ChatParticipant = entity({
  display: 'member_name',
  titled: true,
  unique: { member_id: { says: 'is in the chat' } },
  fields: {
    ...person,
    /** Gone with somebody who was deleted: what they wrote keeps its sender. */
    member_id: { ...person.member_id, required: ({ is_active }) => isOn(is_active) },
    screen_name: text({
      required: true,
      searched: true,
      pattern: /^[\w-]+$/,
      message: 'People are mentioned by it: please use only the letters A to Z, digits, hyphens and underscores',
    }),
    show_name: flag(),
    notify_mentions: flag(),
    notify_direct: flag(),
    notify_private: flag(),
    notify_public: flag(),
    is_active: flag({ initial: 1 }),
    messages: many('Core.ChatMessage', { label: 'Message' }),
    devices: many('Core.ChatDevice', { label: 'Device' }),
    chat_channels: many('Core.ChatChannel', { through: 'Core.ChatChannelParticipant', label: 'Chat Channel', control: false }),
    chat_channel_participants: many('Core.ChatChannelParticipant', {
      owned: true,
      far: 'participant_id',
      label: 'Chat Channels',
      controlOptions: { pick: 'chat_channel_id' },
    }),
    /** Among the participants of a channel: the membership of that channel. */
    chat_channel_participant: one('Core.ChatChannelParticipant', { computed: true, far: false }),
  },
  access: {
    read: ['self', { chatAudience: ['member_id', 'member_name', 'screen_name', 'show_name', 'is_active'] }],
    write: { self: settings },
  },
  admin: {
    member: true,
    toldApartBy: ['screen_name'],
    filters: ['screen_name', 'messages', 'devices', 'chat_channels'],
    expand: ['messages', 'devices', 'chat_channels', 'member_id'],
  },
});
