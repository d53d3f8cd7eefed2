import { expect, test } from 'vitest';
import '../../core/late';
import { listOf, recordOf } from '../data';
import { openLine } from '../data/testing/line';
import { hideMessage, Region } from '../views';
import { ChatComponent } from './component';
import type { ChatHost } from './host';

test('a private channel that does not tell who is in it belongs to somebody, also for whoever tries twice', async () => {
  const line = openLine();
  const channel = recordOf('Core.ChatChannel').set({ id: 3, type: 'private', name: 'book-club' }, { fromServer: true });
  const chat = new ChatComponent();
  chat.options = {
    tileRegion: new Region(),
    currentParticipant: recordOf('Core.ChatParticipant', { id: 1 }),
    fetchMessages: async () => ({ channel, messages: listOf('Core.ChatMessage') }),
  } as Partial<ChatHost> as ChatHost;
  for (const _ of ['first', 'second']) {
    hideMessage();
    await chat.fetchMessages(channel);
    await expect.poll(() => document.querySelector('.veska-message')?.textContent).toContain('#book-club is private.');
  }
  expect(line.calls).toEqual([]);
});
