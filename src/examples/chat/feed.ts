import { WebsocketClient, type Channel, type ChatComponent, type Membership, type Message } from '../../lib/chat';
import { action, recordOf, serverAddress } from '../../lib/data';
import { compareIds, type Row } from '../../lib/entity';
import { getLogger } from '../../lib/log';
import { showMessage } from '../../lib/views';
import { device } from '../../platform/device';
import type { Conversations } from './conversations';

const fetchTicket = action<void, { ticket: string }>({ path: '/examples/chat/ticket', suppressSpinner: true });
const heartbeat = 30_000;
const fromServer = { fromServer: true };

/** Nobody has asked for this work, and the next connection makes up for it. */
const inBackground = (work: Promise<unknown>) =>
  void work.catch(problem => getLogger('VESKA.Examples').warn('The chat is not live', problem));

/** Passes on to the chat what the server's socket tells, until the signal ends it. */
export function followFeed(chat: ChatComponent, conversations: Conversations, signal: AbortSignal) {
  const socket = new WebsocketClient(new URL(serverAddress('/examples/chat/feed'), location.href).href.replace(/^http/, 'ws'));
  /** For each catching up that is under way, what was heard since it began: that is newer than its answer. */
  const catchingUp = new Set<(() => unknown)[]>();
  const listen = (name: string, channelKey: string, take: (row: Row) => void) =>
    socket.addEventListener(name, ({ data }) => {
      conversations.stale.add(data[channelKey]);
      const pass = () => compareIds(data[channelKey], chat.currentChannel?.id) && take(data);
      pass();
      for (const heard of catchingUp) heard.push(pass);
      chat.refreshGroup();
    });
  listen('message', 'chat_channel_id', row => takeMessage(recordOf('Core.ChatMessage').set(row, fromServer)));
  listen('membership', 'chat_channel_id', row => takeMembership(recordOf('Core.ChatChannelParticipant').set(row, fromServer)));
  listen('channel', 'id', row => takeChannel(chat.currentChannel!.set(row, fromServer)));

  socket.onWebsocketConnect = () => inBackground(signIn());
  // What happened while a conversation was on its way is in neither its answer nor its feed.
  chat.vent.on('trigger:changed:channel', ({ id }: Channel) => conversations.stale.has(id) && inBackground(catchUp()));
  // A browser learns that a line has died only when it writes to it.
  const ping = () => socket.isConnected() && inBackground(socket.send('ping'));
  const pulse = setInterval(ping, heartbeat);
  const stopListening = device.on('online', () => {
    ping();
    chat.refreshGroup();
    inBackground(catchUp());
  });
  signal.addEventListener('abort', () => {
    clearInterval(pulse);
    stopListening();
    void Promise.allSettled([socket.disconnect()]);
  });
  inBackground(socket.connect());

  let hasBeenLive = false;
  async function signIn() {
    await socket.send('signIn', await fetchTicket());
    if (hasBeenLive) chat.refreshGroup();
    hasBeenLive = true;
    await catchUp();
  }

  async function catchUp() {
    const open = chat.conversation;
    chat.outbox.resend();
    if (!open) return;
    const heard: (() => unknown)[] = [];
    catchingUp.add(heard);
    const { channel, messages } = await conversations.fetchAgain(open).finally(() => catchingUp.delete(heard));
    if (open !== chat.conversation) return;
    if (!channel) return close();
    messages.forEach(takeMessage);
    for (const person of channel.related('participants') ?? [])
      inBackground(chat.addChannelParticipant(person.related('chat_channel_participant')!));
    for (const pass of heard) pass();
  }

  function takeMessage(message: Message) {
    if (message.get('is_active')) chat.appendMessage(message);
    chat.updateMessage(message);
  }

  function takeMembership(membership: Membership) {
    if (membership.get('is_active')) return inBackground(chat.addChannelParticipant(membership));
    const person = chat.removeChannelParticipant(membership);
    if (compareIds(person?.id, chat.currentParticipant.id)) close();
  }

  function takeChannel(channel: Channel) {
    if (!channel.get('is_active')) close('has been deleted');
  }

  function close(why?: string) {
    const name = `#${chat.removeChannel(chat.currentChannel!)?.text('name')}`;
    showMessage('message', why ? `${name} ${why}.` : `You are no longer in ${name}.`);
  }
}
