/*
 * Checks in a browser how the chat deals with people: entry to a private channel, writers who
 * share a name, somebody who has left, and whom the lists offer. The tests build records by hand,
 * then render a view or drive a ChatComponent with a partial host. Requests are answered by the
 * test itself through the line from openLine.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '../../core/late';
import { show } from '../../gallery/testing';
import { listOf, recordOf } from '../data';
import { openLine } from '../data/testing/line';
import { dismissDialogs, hideMessage, Region } from '../views';
import { ChatComponent } from './component';
import type { ChatHost, Conversation } from './host';
import { filterParticipants, listOfGroup } from './groups';
import { tagOf } from './records';
import { ChannelsCollectionView } from './views/channel-list';
import { ChatMessagesMessageItemView, type MessageOptions } from './views/message';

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
    // Clears the first round's message; otherwise the second poll could be met by it without a
    // second refusal.
    hideMessage();
    await chat.fetchMessages(channel);
    await expect.poll(() => document.querySelector('.veska-message')?.textContent).toContain('#book-club is private.');
  }
  expect(line.calls).toEqual([]);
});

test('the messages of people who call themselves alike name their writer by the screen name, too', () => {
  const people = Object.entries({ mia: 'Mia Reed', finn: 'Mia Reed', tom: 'Tom Walker' });
  // Ids follow the order of the entries: mia 1, finn 2, tom 3. The current participant below is 9,
  // so none of the messages is their own.
  const _participants = people.map(([screen_name, member_name], id) => ({ id: id + 1, screen_name, member_name, show_name: 1 }));
  const conversation = { channel: recordOf('Core.ChatChannel', { _participants }) } as Conversation;
  const chat = { currentParticipant: recordOf('Core.ChatParticipant', { id: 9 }), outbox: { hasFailed: () => false } };
  const headers = _participants.map(({ id }) => {
    const model = recordOf('Core.ChatMessage', { id, chat_participant_id: id, message: 'Hi' });
    return new ChatMessagesMessageItemView({ model, chat, conversation } as unknown as MessageOptions & { model: typeof model }).render()
      .el;
  });
  // Two people are called Mia Reed, so their headers have a span with the screen name. Tom Walker
  // is unique, and the missing span yields undefined.
  expect(headers.map(el => el.querySelector('header span')?.textContent)).toEqual(['@mia', '@finn', undefined]);
});

test('whoever has left a channel edits nothing there, since its text field is hidden', async () => {
  const mia = { id: 1, screen_name: 'mia', _chat_channel_participant: { id: 5, is_active: 0 } };
  const conversation = { channel: recordOf('Core.ChatChannel', { type: 'public', _participants: [mia] }) } as Conversation;
  const chat = { currentParticipant: recordOf('Core.ChatParticipant', { id: 1 }), outbox: { hasFailed: () => false } };
  const model = recordOf('Core.ChatMessage', { id: 7, chat_participant_id: 1, message: 'Hi' });
  show(() => new ChatMessagesMessageItemView({ model, chat, conversation } as unknown as MessageOptions & { model: typeof model }));
  await userEvent.click(document.querySelector('.controls')!);
  // Waiting for Delete proves that the menu is open; without it, the check for Edit could also
  // pass before the menu is drawn.
  await expect.element(page.getByText('Delete')).toBeVisible();
  expect(page.getByText('Edit').elements()).toEqual([]);
  dismissDialogs();
});

test('whoever can no longer sign in is offered neither among the people nor by a search', async () => {
  const line = openLine();
  const chat = new ChatComponent();
  const currentParticipant = recordOf('Core.ChatParticipant', { id: 9 });
  chat.options = { currentParticipant } as ChatHost;
  // The flag comes as a string: '0' shuts noah out, while priya, who has no flag, is still
  // offered.
  const people = [
    { id: 1, screen_name: 'mia', _member_id: { id: 1, active: '1' } },
    { id: 2, screen_name: 'noah', _member_id: { id: 2, active: '0' } },
    { id: 3, screen_name: 'priya', _member_id: { id: 3 } },
  ];
  const namesIn = (el: Element) => () => [...el.querySelectorAll('li')].map(row => row.querySelector('b, button')?.textContent);

  const list = new ChannelsCollectionView({ chat, collection: listOfGroup('direct', currentParticipant) });
  const region = new Region();
  document.body.append(region.el);
  onTestFinished(() => region.el.remove());
  region.show(list);
  // Calls are numbered across the whole test: the list's is 0, the search's 1, the suggestions' 2.
  // The three parts therefore cannot change places.
  (await line.call(0)).answer(people);
  await expect.poll(namesIn(list.el)).toEqual(['mia', 'priya']);

  chat.universalSearch('a', () => {});
  (await line.call(1)).answer(people);
  await expect.poll(namesIn(document.querySelector('dialog')!)).toEqual(['@mia', '@priya']);
  dismissDialogs();

  // Not awaited here, because the promise waits for the answer given below.
  const suggested = filterParticipants('a');
  // Fifty copies of noah, with ids 10 to 59, come first in the answer. filterParticipants has to
  // drop them before it cuts to 50; the other way round they would take every place and the result
  // would be empty.
  const former = Array.from({ length: 50 }, (_, place) => ({ ...people[1], id: 10 + place }));
  (await line.call(2)).answer([...former, ...people]);
  expect((await suggested).map(tagOf)).toEqual(['mia', 'priya']);
});
