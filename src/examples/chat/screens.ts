/*
 * Fetches the participant, then hands a chat component a region to draw in, along with the
 * callbacks and the feed that it works with. The view itself draws only a heading and that region;
 * the conversation is the component's affair.
 */
import { html } from 'lit-html';
import { ChatComponent, type Participant } from '../../lib/chat';
import { action, recordOf } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { screens } from '../../lib/shell';
import { Region, View } from '../../lib/views';
import './chat.css';
import { addOlderPage, fetchAgain, openConversation } from './conversations';

const enter = action<void, Row>({ path: '/examples/chat/enter' });
const fetchTicket = action({ path: '/examples/chat/ticket', suppressSpinner: true });
/**
 * Fills the record that it is given, so the first entry and each later `fetchCurrentParticipant`
 * work on the same participant.
 */
const fill = async (participant: Participant) => participant.set(await enter(), { fromServer: true });

class ChatScreen extends View<{ participant: Participant }> {
  static override className = 'card example-chat fills';
  private readonly region = new Region();

  override template() {
    return html`<h1 class="only-heard">Chat</h1>${this.place('chat', () => this.region)}`;
  }

  override onShow() {
    const { participant } = this.options;
    const chat = new ChatComponent();
    chat.show({
      tileRegion: this.region,
      currentParticipant: participant,
      fetchCurrentParticipant: () => fill(participant),
      // An older page is added to the conversation that is already open, so one must be open
      // before `older` is asked for.
      fetchMessages: (target, older) => (older ? addOlderPage(chat.conversation!) : openConversation(target)),
      recentChannelLabel: 'Recent',
      privateChannelLabel: 'Private',
      publicChannelLabel: 'Public',
      directChannelLabel: 'Direct',
      initialChannel: 'recent',
      feed: { address: '/examples/chat/feed', fetchTicket, fetchAgain },
    });
  }
}

export default screens({
  title: 'Chat',
  needs: { participant: () => fill(recordOf('Core.ChatParticipant')) },
  routes: { '': ChatScreen },
});
