import type { EntityList, RecordOf } from '../data';
import { compareIds, isOn, type Id } from '../entity';

export type Channel = RecordOf<'Core.ChatChannel'>;
export type Membership = RecordOf<'Core.ChatChannelParticipant'>;
export type Message = RecordOf<'Core.ChatMessage'>;
export type Messages = EntityList<'Core.ChatMessage'>;
export type Participant = RecordOf<'Core.ChatParticipant'>;
/** Whatever has a conversation behind it. */
export type Target = Channel | Participant;

/** The standing of whoever makes a channel. */
export const owning = { is_owner: 1, is_admin: 1 } as const;

type Standing = 'is_owner' | 'is_admin' | 'is_starred' | 'is_active' | 'is_muted';

export const isPerson = (target: Target): target is Participant => target.entity.name === 'Core.ChatParticipant';

/** Nobody is offered who can no longer log in, as a resident after the end of their lease. */
export const isOffered = (target: Target) => !isPerson(target) || isOn(target.related('member_id')?.get('active') ?? 1);

/** What follows "@" or "#". */
export const tagOf = (target: Target) => (isPerson(target) ? target.text('screen_name') : target.text('name'));

export const displayNameOf = (person: Participant) => person.text(isOn(person.get('show_name')) ? 'member_name' : 'screen_name');

export const menuTitleOf = (person: Participant) => (isOn(person.get('show_name')) ? '' : '@') + displayNameOf(person);

/** Such a message shows its file alone, whatever its text says. */
export function carriesFile(message: Message) {
  const file = message.related('file');
  return !!(file?.id || file?.get('data'));
}

/** All who are or were in the channel. */
export function participantsOf(channel: Channel) {
  if (!channel.related('participants')) channel.set({ _participants: [] }, { fromServer: true, silent: true });
  return channel.related('participants')!;
}

export const membershipOf = (channel: Channel, participant: Id | null | undefined) =>
  participantsOf(channel).get(participant)?.related('chat_channel_participant') ?? undefined;

/** Whether nobody has ever been in this private channel. Its founder, who alone can open it, lost the connection before joining. */
export const isLeftBehind = (channel: Channel) => channel.get('type') === 'private' && channel.get('participants')?.length === 0;

/** Whether a flag of a membership is on. */
export const holds = (membership: Membership | null | undefined, flag: Standing) => isOn(membership?.get(flag));

/** Whoever has left a channel may still read there, but not write. Some servers name no memberships: then everybody writes. */
export function hasLeft(channel: Channel, participant: Id | null | undefined) {
  const membership = membershipOf(channel, participant);
  return !!membership && !holds(membership, 'is_active');
}

/** Lists a copy of the person, since the membership belongs to this channel alone. */
export function enlist(channel: Channel, person: Participant, membership: Membership) {
  const listed = participantsOf(channel);
  const entry = listed.get(person.id) ?? person.copy();
  entry.set({ chat_channel_participant: membership.id, _chat_channel_participant: membership }, { fromServer: true });
  // A changed list would travel with the channel's next save, and undo what others did to it.
  channel.set({ _participants: [...new Set([...listed, entry])] }, { fromServer: true });
}

/** Whose name and face stand for a conversation: of a direct channel the other person's. Once they are deleted, its own name still tells of them. */
export function faceOf(target: Target, user: Participant): Target {
  if (isPerson(target) || target.get('type') !== 'direct') return target;
  return target.related('participants')?.models.find(({ id }) => !compareIds(id, user.id)) ?? target;
}
