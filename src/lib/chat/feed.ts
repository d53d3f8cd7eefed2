import { device } from '../../platform/device';
import { recordOf, serverAddress } from '../data';
import { compareIds, isOn, type Row } from '../entity';
import { getLogger } from '../log';
import { showMessage, type View } from '../views';
import type { ChatComponent } from './component';
import type { ChatFeed } from './host';
import type { Channel, Membership, Message } from './records';
import { WebsocketClient } from './websocket-client';

const heartbeat = 30_000;
const fromServer = { fromServer: true };

/** Nobody has asked for this work, and the next connection makes up for it. */
const inBackground = (work: Promise<unknown>) => void work.catch(problem => getLogger('VESKA.Chat').warn('The chat is not live', problem));

/** Passes on to the chat what the host's socket tells, for as long as the chat's view stands. */
export function followFeed(chat: ChatComponent, { address, fetchTicket, fetchAgain }: ChatFeed, view: View) {
  const socket = new WebsocketClient(new URL(serverAddress(address), location.href).href.replace(/^http/, 'ws'));
  /** Whether something may have happened since a conversation was asked for. It may be in neither the answer nor the feed. */
  let isOvertaken = false;
  /** Whether the present connection, if there is one, tells what happens. */
  let isLive = false;
  /** For each catching up that is under way, what was heard since it began: that is newer than its answer. */
  const catchingUp = new Set<(() => unknown)[]>();

  const listen = (name: string, take: (row: Row) => unknown) =>
    socket.addEventListener(name, ({ data }) => {
      const pass = () => take(data);
      pass();
      isOvertaken = true;
      for (const heard of catchingUp) heard.push(pass);
      chat.refreshGroup();
    });
  listen('message', row => takeMessage(recordOf('Core.ChatMessage').set(row, fromServer)));
  listen('membership', row => takeMembership(recordOf('Core.ChatChannelParticipant').set(row, fromServer)));
  listen('channel', row => takeChannel(recordOf('Core.ChatChannel').set(row, fromServer)));
  view.listenTo(chat.vent, 'trigger:ask:channel', () => (isOvertaken = false));
  view.listenTo(chat.vent, 'trigger:changed:channel', () => isOvertaken && inBackground(catchUp()));

  // A browser learns that a line has died only when it writes to it.
  const ping = () => socket.isConnected() && inBackground(socket.send('ping'));
  const comeBack = () => {
    ping();
    inBackground(catchUp());
  };
  // Some proxies let no socket through. The conversation would look quiet while people write in it.
  const pulse = setInterval(() => (isLive && socket.isConnected() ? ping() : comeBack()), heartbeat);
  device.on('online', comeBack, view.signal);
  view.signal.addEventListener('abort', () => {
    clearInterval(pulse);
    void Promise.allSettled([socket.disconnect()]);
  });
  socket.onWebsocketConnect = () => inBackground(signIn());
  inBackground(socket.connect());

  async function signIn() {
    isLive = false;
    await socket.send('signIn', await fetchTicket());
    isLive = isOvertaken = true;
    await catchUp();
  }

  async function catchUp() {
    const open = chat.conversation;
    chat.refreshGroup();
    chat.outbox.resend();
    if (!open) return;
    const heard: (() => unknown)[] = [];
    catchingUp.add(heard);
    const { channel, messages } = await fetchAgain(open).finally(() => catchingUp.delete(heard));
    if (open !== chat.conversation) return;
    if (!channel) return close(open.channel);
    takeChannel(channel);
    messages.forEach(takeMessage);
    for (const pass of heard) pass();
  }

  function takeMessage(message: Message) {
    const isOfOpen = compareIds(message.get('chat_channel_id'), chat.currentChannel?.id);
    const isOnOlderPage = Number(message.id) < Number(chat.conversation?.messages.at(0)?.id);
    if (isOfOpen && !isOnOlderPage && isOn(message.get('is_active'))) chat.appendMessage(message);
    chat.updateMessage(message);
  }

  function takeMembership(membership: Membership) {
    if (isOn(membership.get('is_active'))) return inBackground(chat.addChannelParticipant(membership));
    const person = chat.removeChannelParticipant(membership);
    if (compareIds(person?.id, chat.currentParticipant.id)) close(chat.currentChannel!);
  }

  function takeChannel(channel: Channel) {
    chat.currentChannel?.merge(channel, fromServer);
    if (!isOn(channel.get('is_active'))) close(channel);
  }

  function close(channel: Channel) {
    const name = `#${channel.text('name')}`;
    const why = isOn(channel.get('is_active')) ? `You are no longer in ${name}.` : `${name} has been deleted.`;
    if (chat.removeChannel(channel)) showMessage('message', why);
  }
}
