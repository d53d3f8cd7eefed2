import type { Region } from '../views';
import type { Channel, Message, Messages, Participant } from './records';

/** What a screen gives the chat that it shows. */
export interface ChatHost {
  tileRegion: Region;
  currentParticipant: Participant;
  /** Called when the current participant has no id yet. It fills that same record. */
  fetchCurrentParticipant(): unknown;
  /** Delivers a channel's conversation, or the direct one with a person. With 1, the next older page. */
  fetchMessages(target: Channel | Participant, pageIncrement?: 1): Promise<Conversation>;
  recentChannelLabel: string;
  privateChannelLabel: string;
  publicChannelLabel: string;
  directChannelLabel: string;
  /** The slug of the label whose group is opened first. */
  initialChannel?: string;
  /** Whether the faces in a channel's header have their names beside them. */
  showName?: boolean;
  onChannelDeleted?(saved: Promise<unknown>, channel: Channel): void;
  /** Where the chat learns what happens elsewhere. A host without it tells the chat by itself. */
  feed?: ChatFeed;
}

/** A socket that sends the events "message", "membership" and "channel", each with the record in its `data`. */
export interface ChatFeed {
  address: string;
  /** Whatever the socket is sent with "signIn", since it cannot carry a session. */
  fetchTicket(): Promise<unknown>;
  /** What is true now of the open conversation: its channel, unless that has become unreadable, and its messages with the deleted ones. */
  fetchAgain(open: Conversation): Promise<{ channel?: Channel; messages: readonly Message[] }>;
}

export interface Conversation {
  /** With its participants, each with their membership. */
  channel: Channel;
  /** Oldest first. */
  messages: Messages;
  /** Whether the host has only put an older page into the list that is on screen. */
  addToExistingCollection?: boolean;
  /** Whether there are older messages. */
  hasMore?: boolean;
}
