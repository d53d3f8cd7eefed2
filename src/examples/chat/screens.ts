import { html } from 'lit-html';
import { ChatComponent, type Participant } from '../../lib/chat';
import { action, recordOf } from '../../lib/data';
import type { Row } from '../../lib/entity';
import { screens } from '../../lib/shell';
import { Region, View } from '../../lib/views';
import './chat.css';
import { Conversations } from './conversations';
import { followFeed } from './feed';

const enter = action<void, Row>({ path: '/examples/chat/enter' });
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
    const conversations = new Conversations(chat);
    chat.show({
      tileRegion: this.region,
      currentParticipant: participant,
      fetchCurrentParticipant: () => fill(participant),
      fetchMessages: (target, older) => (older ? conversations.addOlderPage() : conversations.open(target)),
      recentChannelLabel: 'Recent',
      privateChannelLabel: 'Private',
      publicChannelLabel: 'Public',
      directChannelLabel: 'Direct',
      initialChannel: 'recent',
    });
    followFeed(chat, conversations, this.signal);
  }
}

export default screens({
  title: 'Chat',
  needs: { participant: () => fill(recordOf('Core.ChatParticipant')) },
  routes: { '': ChatScreen },
});
