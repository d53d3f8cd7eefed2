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
  /** The socket from which the chat learns what happens elsewhere. Without one, the host calls `appendMessage` and its kin by itself. */
  feed?: ChatFeed;
}

/** A socket of the host's server. It sends the events "message", "membership" and "channel", each with the record in its `data`. */
export interface ChatFeed {
  /** Its path on the site's server, or its whole address. */
  address: string;
  /** Fetches what says to the socket who is listening. A browser's socket cannot carry the session. */
  fetchTicket(): Promise<unknown>;
  /**
   * Reads the open conversation again, after a time in which nothing was heard: its channel, or none if that can no longer be read, and all
   * messages since the first that is listed. Those that were deleted have to be among them, or they would stay on screen.
   */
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
