/*
 * Drives the chat in one or two browsers and compares what the pages show with what the server has
 * stored. Most tests make a channel of their own with newChannel, whose functions write, change
 * and remove past the browser, as a second person would. Then they open it with openChannel and
 * write with say. Lost connections are played by aborting or holding requests, closing sockets or
 * taking the browser offline. Such a hindrance has to be in place before the step it is meant to
 * hit, and the stored messages are polled, since sending goes on after the key press.
 */
import { randomUUID } from 'node:crypto';
import type { Page, WebSocketRoute } from '@playwright/test';
import { expect, holdRequest, phone, stayAfterLink, test, type Site } from './fixtures';
import { newAccount } from './login';
import { phoneOf } from './neighbours';

/**
 * The last star matches a query but no slash. Lists and new messages are caught by this, while a
 * change, which goes to api/12 for instance, passes.
 */
const messagesApi = '**/corechatmessage/api*';
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const input = (page: Page) => page.getByRole('textbox', { name: 'Message' });
const texts = (page: Page) => page.locator('.veska-chat-messages-list-item .content');
const row = (page: Page, text: string) => page.locator('.veska-chat-messages-list-item', { hasText: text });

/**
 * The text replaces whatever the field holds. After Control+ArrowUp that is the message being
 * edited, so the same call then saves an edit instead of sending something new.
 */
async function say(page: Page, text: string) {
  await input(page).fill(text);
  await input(page).press('Enter');
}

/**
 * The entry and the question are looked for in the whole page of the opener, not inside it, so the
 * opener may be a button within a single message.
 */
async function choose(opener: ReturnType<typeof button>, entry: string, { confirms = false } = {}) {
  await opener.click();
  await opener.page().getByRole('menuitem', { name: entry }).click();
  if (confirms) await button(opener.page(), 'Yes').click();
}

/** A public channel of Priya's, in which she can write past the browser. */
async function newChannel(site: Site, name: string) {
  const priya = await site.as('staff@example.com');
  const { id: own } = await priya('POST', '/examples/chat/enter');
  const { id: chat_channel_id } = await priya('POST', '/feature/core/corechatchannel/api', { name, type: 'public' });
  await priya('POST', '/feature/core/corechatchannelparticipant/api', { chat_channel_id, participant_id: own, is_owner: 1 });
  const api = '/feature/core/corechatmessage/api';
  return {
    // The values come last, so that a caller can add fields such as a file to the message, or
    // replace the ones given here.
    write: (message: string, values?: object) => priya('POST', api, { message, chat_channel_id, chat_participant_id: own, ...values }),
    change: ({ id }: { id: number }, values: object) => priya('PUT', `${api}/${id}`, values),
    // A channel is removed by making it inactive. Messages are deleted in the same way below,
    // which is why stored asks for active ones.
    remove: () => priya('PUT', `/feature/core/corechatchannel/api/${chat_channel_id}`, { is_active: 0 }),
    // Sorted by id, the texts come in the order in which the server took them. That can differ
    // from the order on a page, where a message that waited keeps its place.
    stored: async () =>
      (await priya('GET', `${api}?chat_channel_id=${chat_channel_id}&is_active=1&sort=id`)).map((one: { message: string }) => one.message),
  };
}

/**
 * Waits for the field, so that a caller can write at once.
 */
async function openChannel(page: Page, name: string) {
  await button(page, 'Public').click();
  await button(page, name).click();
  await expect(input(page)).toBeVisible();
}

test('two people create, invite, write, mention, edit, delete, talk directly and kick', async ({ portal, browser, site }) => {
  const [priya, mia] = await Promise.all([portal('staff@example.com', '/examples/chat'), phoneOf(browser, site, 'resident@example.com')]);
  await mia.goto('/app/#examples_chat_tile');
  await button(priya, 'Private').click();
  await button(priya, 'Create Private Channel').click();
  // A channel called futsal exists already, so the name is refused, and the dialog has to let the
  // founder try another one.
  await priya.getByLabel('Private name').fill('futsal');
  await button(priya, 'Create').click();
  await expect(priya.getByText('A channel with this name already exists.')).toBeVisible();
  await button(priya, 'OK').click();
  await priya.getByLabel('Private name').fill('party');
  await priya.keyboard.press('Enter');
  await choose(button(priya, 'Channel menu'), 'Invite to channel');
  await priya.getByRole('combobox').fill('mia');
  await priya.getByRole('option', { name: /@mia/ }).click();
  // Mia's page was open before the channel existed. The button has to appear there without a
  // reload.
  await button(mia, 'party').click();

  // The mention is unfinished on purpose. After the arrow key the first Enter takes the suggestion
  // and the second one sends. Below, Mia types the name in full and presses no arrow, so a single
  // Enter sends although the suggestions are open.
  await input(priya).fill('**Friday** 🎉 <b>yes</b> @mi');
  await expect(priya.getByRole('option', { name: /@mia/ })).toBeVisible();
  await priya.keyboard.press('ArrowDown');
  await priya.keyboard.press('Enter');
  await priya.keyboard.press('Enter');
  // The asterisks have become formatting, while the tags that were typed stay visible as text.
  await expect(texts(mia)).toHaveText(['Friday 🎉 <b>yes</b> @mia']);
  await expect(mia.getByRole('log')).toHaveAttribute('aria-relevant', 'additions'); // The age of a message changes every minute.
  await input(mia).fill('thanks @priya');
  await expect(mia.getByRole('option', { name: /@priya/ })).toBeVisible();
  await mia.keyboard.press('Enter');
  await expect(row(priya, 'thanks @priya')).toContainText('Mia Reed');

  await input(priya).fill('a draft');
  await input(priya).dispatchEvent('keydown', { key: 'Enter', keyCode: 229 }); // Safari's Enter that ends a composition sends nothing.
  // Opens the writer's last message for editing while a draft stands in the field. The draft has
  // to come back once the edit is saved.
  await priya.keyboard.press('Control+ArrowUp');
  await say(priya, 'Saturday');
  await expect(input(priya)).toHaveValue('a draft');
  await button(priya, 'Emoji').click();
  await priya.getByLabel('Search emojis').fill('popcorn');
  await priya.locator('[data-emoji-category="Search Results"]').getByTitle(':popcorn:').click();
  await expect(input(priya)).toHaveValue('a draft :popcorn: ');
  await choose(row(mia, 'thanks').getByRole('button'), 'Delete', { confirms: true });
  // The first file is one byte larger than ten million and is refused. The second one, chosen
  // together with it, still has to be sent.
  await priya.locator('[type=file]').setInputFiles([
    { name: 'huge.zip', mimeType: 'application/zip', buffer: Buffer.alloc(10_000_001) },
    { name: 'list.txt', mimeType: 'text/plain', buffer: Buffer.from('cups') },
  ]);
  await expect(priya.getByText(/huge.zip: File is too big/)).toBeVisible();
  // Mia's message is deleted and the first one now reads Saturday. Had the Enter of the
  // composition sent the draft, there would be a third text here.
  for (const page of [priya, mia]) await expect(texts(page)).toHaveText(['Saturday', 'txt']);
  const file = await mia.getByRole('link', { name: 'list.txt' }).getAttribute('href');
  expect(await (await fetch(site.address + file)).text()).toBe('cups');

  await choose(button(priya, 'mia'), 'Kick', { confirms: true });
  await expect(mia.getByText('You are no longer in #party.')).toBeVisible();
  await choose(button(priya, 'Channel menu'), 'Delete channel', { confirms: true });
  // Waits for the list to show another channel first. In a list that is still empty, party would
  // count as hidden too.
  await expect(button(priya, 'rooftop-film-night')).toBeVisible();
  await expect(button(priya, 'party')).toBeHidden();

  await button(mia, 'Direct').click();
  await button(mia, /^priya/).click();
  // The search finds Mia by her surname, though the option shows her screen name.
  await priya.keyboard.press('Control+k');
  await priya.keyboard.type('reed');
  await priya.getByRole('option', { name: /@mia/ }).click();
  await say(mia, 'Why?');
  await expect(texts(priya)).toHaveText([/parcel/, 'Why?']);
  await mia.context().close();
});

test('the connection is cut and comes back, with nothing lost or doubled', async ({ portal, page, site }) => {
  const channel = await newChannel(site, 'tunnel');
  const [edited, deleted] = [await channel.write('to be edited'), await channel.write('to be deleted')];
  // The handler below keeps the latest socket in line, so that the test can close it, and isCut
  // decides what becomes of the sockets and requests that follow.
  let [line, isCut] = [undefined as WebSocketRoute | undefined, false];
  await page.routeWebSocket(/chat\/feed/, socket => (isCut ? socket.close() : (line = socket).connectToServer()));
  await openChannel(await portal('resident@example.com', '/examples/chat'), 'tunnel');
  // Arrives while the page is open and so shows that the feed works before it is cut. The two
  // earlier messages could also have come with the first load.
  await channel.write('live');
  await expect(texts(page)).toHaveCount(3);

  // Set before the socket is closed, so that an attempt to reconnect straight away is turned down
  // as well.
  isCut = true;
  await line!.close();
  await page.route(messagesApi, async route => {
    // The request does reach the server, and only the answer is kept from the page. So this
    // message is stored although the page takes it for failed, and sending it again must not
    // double it. The other one, unsent, never gets through.
    if (isCut && route.request().postData()?.includes('unanswered')) await route.fetch();
    await (isCut ? route.abort() : route.continue());
  });
  await say(page, 'unanswered');
  await say(page, 'unsent');
  await expect(button(page, 'Not sent. Send again')).toHaveCount(2);
  await channel.change(edited, { message: 'edited' });
  await channel.change(deleted, { is_active: 0 });
  await channel.write('missed');
  isCut = false;
  // On the page unsent stands before missed, where its writer left it. The server took it after
  // missed, as the stored order at the end of the test shows.
  await expect(texts(page)).toHaveText(['edited', 'live', 'unanswered', 'unsent', 'missed']);
  await expect(page.locator('.message-unsent')).toHaveCount(0);

  // Catches the next request and hands out a function that lets it go. Playwright asks the newest
  // handler first, so this one comes before the handler above, and it steps aside after one
  // request.
  const held = new Promise<() => Promise<void>>(hold => void page.route(messagesApi, route => hold(() => route.continue()), { times: 1 }));
  await say(page, 'tpyo');
  // The message is edited while the request that creates it is still held, so the page has had no
  // answer about it yet. In the end typo has to be stored once, and tpyo not at all.
  await page.keyboard.press('Control+ArrowUp');
  await say(page, 'typo');
  await (
    await held
  )();
  await expect.poll(channel.stored).toEqual(['edited', 'live', 'unanswered', 'missed', 'unsent', 'typo']);
  await expect(texts(page).last()).toHaveText('typo');
});

test('where a proxy lets no socket through, an open conversation still brings what is written in it', async ({ portal, page, site }) => {
  const channel = await newChannel(site, 'elevator');
  await page.routeWebSocket(/chat\/feed/, socket => socket.close());
  // The clock is replaced before the page opens, so that the timers of the page run on it. Then 31
  // seconds can pass at once instead of being waited for.
  await page.clock.install();
  await portal('staff@example.com', '/examples/chat');
  await openChannel(page, 'elevator');
  // Written after the conversation was opened, so the first load cannot have brought it. With the
  // sockets closed, the page has to ask for it by itself.
  await channel.write('It is stuck, with Mia in it.');
  await page.clock.runFor(31_000);
  await expect(texts(page)).toHaveText(['It is stuck, with Mia in it.']);
});

test('of the photos in a conversation only those in view are fetched', async ({ portal, page, site }) => {
  const channel = await newChannel(site, 'album');
  const data = `data:image/svg+xml;base64,${btoa('<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>')}`;
  for (let count = 0; count < 20; count++) {
    const file = `${count}.svg`;
    await channel.write(file, { file: 0, _file: { id: 0, file, name: file, type: 'image/svg+xml', size: 70, data } });
  }
  // A set counts a picture once, even if it is asked for twice. The listening starts before the
  // channel is opened, or the first requests would be missed.
  const fetched = new Set<string>();
  page.on('request', request => request.url().includes('/site/files/') && fetched.add(request.url()));
  await openChannel(await portal('resident@example.com', '/examples/chat'), 'album');
  await expect(texts(page)).toHaveCount(20);
  // All twenty messages are there, but their pictures may still be loading. Counting waits until
  // the network is quiet, or too small a number would prove nothing.
  await page.waitForLoadState('networkidle');
  // The lower bound matters as well: without it, the test would also pass if no picture were
  // loaded at all.
  expect(fetched.size).toBeGreaterThan(0);
  expect(fetched.size).toBeLessThan(12);
});

test('a private channel whose founder lost the connection while making it is theirs at the next try', async ({ portal, page, site }) => {
  await portal('resident@example.com', '/examples/chat');
  const create = async () => {
    await button(page, 'Private').click();
    await button(page, 'Create Private Channel').click();
    await page.getByLabel('Private name').fill('book-club');
    await button(page, 'Create').click();
  };
  const lost = page.waitForEvent('requestfailed');
  // The channel itself is made, but the request that enters its founder fails, once. A channel
  // without members is left behind, and the second try meets its name.
  await page.route('**/corechatchannelparticipant/api', route => route.abort(), { times: 1 });
  await create();
  await lost;
  await page.keyboard.press('Escape');
  await create();
  await say(page, 'Welcome');
  const mia = await site.as('resident@example.com');
  const [{ id }] = await mia('GET', '/feature/core/corechatchannel/api?CoreChatChannel_name=book-club');
  const memberships = await mia('GET', `/feature/core/corechatchannelparticipant/api?CoreChatChannelParticipant_chat_channel_id=${id}`);
  // The array has to match in length too, so there is exactly one membership, with the rights of
  // owner and administrator.
  expect(memberships).toMatchObject([{ is_owner: 1, is_admin: 1 }]);
});

test('what is changed or deleted before it could be sent arrives so, or not at all', async ({ portal, page, site }) => {
  const channel = await newChannel(site, 'attic');
  await openChannel(await portal('resident@example.com', '/examples/chat'), 'attic');
  await page.context().setOffline(true);
  for (const text of ['tpyo', 'private']) await say(page, text);
  await expect(button(page, 'Not sent. Send again')).toHaveCount(2);
  await choose(row(page, 'private').getByRole('button', { name: 'Message menu' }), 'Delete', { confirms: true });
  // This opens the last message that is left. As private has been deleted just before, that is
  // tpyo; in the other order the edit would hit private.
  await input(page).press('Control+ArrowUp');
  await say(page, 'typo');
  await expect(texts(page)).toHaveText(['typo']);
  await page.context().setOffline(false);
  await expect(page.locator('.message-unsent')).toHaveCount(0);
  // The messages that wait are kept in the browser's storage. Once that list is empty nothing can
  // follow, so the stored messages can be read a single time without polling.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('VESKA.unsent'))).toBe('[]');
  expect(await channel.stored()).toEqual(['typo']);
});

test('what is typed into a message that is deleted elsewhere stays as a draft', async ({ portal, page, site }) => {
  const channel = await newChannel(site, 'stairs');
  const message = await channel.write('typo');
  await openChannel(await portal('staff@example.com', '/examples/chat'), 'stairs');
  await expect(texts(page)).toHaveText(['typo']);
  await input(page).press('Control+ArrowUp');
  await input(page).fill('much better');
  await channel.change(message, { is_active: 0 });
  // The page has to learn of the deletion before Enter is pressed. Otherwise the text would be
  // sent as an edit of the deleted message and not as a new one.
  await expect(page.getByText('Editing your message')).toBeHidden();
  await input(page).press('Enter');
  await expect.poll(channel.stored).toEqual(['much better']);
});

// Makes two tests, each with a channel of its own: in garage the failure comes while another view
// is open, in carport after the writer has returned.
for (const [moment, name] of Object.entries({ left: 'garage', 'opened again': 'carport' }))
  test(`an edit that is refused after its conversation was ${moment} waits there, before the draft`, async ({ portal, page, site }) => {
    const channel = await newChannel(site, name);
    await channel.write('tpyo');
    await openChannel(await portal('staff@example.com', '/examples/chat'), name);
    // The pattern asks for a digit after the slash, so it holds the saving of an existing message,
    // not the loading of the list.
    const save = holdRequest(page, /corechatmessage\/api\/\d/);
    await input(page).press('Control+ArrowUp');
    await say(page, 'typo');
    const held = await save;
    await input(page).fill('a draft');
    await button(page, 'Public').click();
    if (moment === 'opened again') {
      await button(page, name).click();
      // The edit is still under way, so the field shows the draft. Once the edit fails its text
      // takes the field, and the draft returns after it has been saved.
      await expect(input(page)).toHaveValue('a draft');
    }
    await held.abort();
    await expect(page.locator('.veska-message')).toBeVisible();
    if (moment === 'left') await button(page, name).click();
    await expect(input(page)).toHaveValue('typo');
    await input(page).press('Enter');
    await expect.poll(channel.stored).toEqual(['typo']);
    await expect(input(page)).toHaveValue('a draft');
  });

test('a message that fails only after the connection has come back is sent again', async ({ portal, page, site }) => {
  const channel = await newChannel(site, 'tower');
  await openChannel(await portal('resident@example.com', '/examples/chat'), 'tower');
  // The request is held and will fail when the test says so, after the connection has gone and
  // come back. By then the return of the connection, which might have caused another try, is over.
  const held = new Promise<() => Promise<void>>(hold => void page.route(messagesApi, route => hold(() => route.abort()), { times: 1 }));
  await say(page, 'first');
  const drop = await held;
  await page.context().setOffline(true);
  // Listens before the browser goes online again. The answer shows that the page has caught up,
  // and only then is the held request dropped.
  const caughtUp = page.waitForResponse(/corechatmessage/);
  await page.context().setOffline(false);
  await caughtUp;
  await drop();
  await expect.poll(channel.stored).toEqual(['first']);
});

test('cells of a spreadsheet are pasted as text, although they bring a picture along, and a picture alone is sent', async ({
  portal,
  page,
  site,
}) => {
  await newChannel(site, 'rota');
  await openChannel(await portal('staff@example.com', '/examples/chat'), 'rota');
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  const paste = async (texts: { [type: string]: string }) => {
    await page.evaluate(async given => {
      const canvas = new OffscreenCanvas(30, 20);
      // Chromium makes no picture of a canvas that never had a context, so one is asked for
      // although nothing is drawn.
      canvas.getContext('2d');
      // The picture is passed as a promise, which the clipboard item waits for. Texts given by the
      // caller lie beside it, as with cells copied from a spreadsheet.
      await navigator.clipboard.write([new ClipboardItem({ ...given, 'image/png': canvas.convertToBlob() })]);
    }, texts);
    await input(page).press('Control+v');
  };
  await paste({ 'text/plain': 'Mia\t0491 570 006', 'text/html': '<table><tr><td>Mia<td>0491 570 006</table>' });
  await expect(input(page)).toHaveValue('Mia\t0491 570 006');
  // This HTML holds a picture and no words, so the picture counts. It is sent by the paste itself,
  // without Enter.
  await paste({ 'text/html': '<img src="roof.png">' });
  await expect(texts(page).getByRole('link', { name: /^Pasted Image/ })).toBeVisible();
});

test('unsent messages outlive the page, and go once at the next visit', async ({ portal, page, site }) => {
  const channel = await newChannel(site, 'lift');
  await openChannel(await portal('resident@example.com', '/examples/chat'), 'lift');
  // Lets the reading of messages through and stops just the sending, so that the conversation
  // still works.
  await page.route(messagesApi, route => (route.request().method() === 'POST' ? route.abort() : route.continue()));
  for (const text of ['one', 'two']) await say(page, text);
  await expect(button(page, 'Not sent. Send again')).toHaveCount(2);
  await page.goto('/examples');
  // Sending is allowed again only after the chat has been left. Before that, the open page could
  // deliver the messages itself, and the next visit would have nothing to do.
  await page.unroute(messagesApi);
  await page.goto('/examples/chat');
  await expect.poll(channel.stored).toEqual(['one', 'two']);
  await expect.poll(() => page.evaluate(() => localStorage.getItem('VESKA.unsent'))).toBe('[]');
});

test('what waited for a connection is shown to its writer if its channel has gone meanwhile', async ({ portal, page, site }) => {
  const channel = await newChannel(site, 'porch');
  await openChannel(await portal('resident@example.com', '/examples/chat'), 'porch');
  await page.context().setOffline(true);
  // The ampersand has to appear in the dialog as it was typed, not in its escaped form.
  await say(page, 'We buy the oven & the pots');
  await expect(button(page, 'Not sent. Send again')).toBeVisible();
  await channel.remove();
  await page.context().setOffline(false);
  await expect(page.getByRole('dialog')).toContainText('Not sent: We buy the oven & the pots');
});

test.describe('on a phone', () => {
  test.use(phone);

  test('an older page keeps the reading position, and Back leads to the chats', async ({ app, site }) => {
    const channel = await newChannel(site, 'long');
    const lines = [];
    for (let number = 1; number <= 70; number++) lines.push(await channel.write(`Line ${number}.`));
    const page = await app('resident@example.com', 'examples_chat_tile');
    await openChannel(page, 'long');
    await expect(row(page, 'Line 70.')).toBeInViewport();
    await channel.change(lines[0], { message: 'The first line.' }); // On the older page.
    // A change that can be seen, made after the one to the first line. When it shows, the page has
    // been open to both, and the older page is still to be fetched.
    await channel.change(lines[69], { message: 'The last line.' });
    await expect(texts(page).last()).toHaveText('The last line.');
    // Scrolls close to the top, which calls for the older messages, and measures in the same step,
    // before they can be put in above. Afterwards the line may have moved by less than two pixels.
    const top = await row(page, 'Line 23.').evaluate(el => {
      el.closest('[role=log]')!.scrollTo(0, 100);
      return el.getBoundingClientRect().top;
    });
    await expect(texts(page)).toHaveCount(70);
    await expect.poll(async () => Math.abs((await row(page, 'Line 23.').boundingBox())!.y - top)).toBeLessThan(2);
    await expect(page.getByText('This is the beginning of your chat history.')).toBeAttached();

    await page.goBack();
    await page.setViewportSize({ width: 390, height: 3600 }); // More than one page fits in, so there is nothing to scroll.
    await button(page, 'long').click();
    await expect(texts(page)).toHaveCount(70);
  });

  test('what is left half-written waits in its conversation, and is not lost without a question', async ({ app, site }) => {
    await newChannel(site, 'cellar');
    const page = await app('resident@example.com', 'examples_chat_tile');
    await openChannel(page, 'cellar');
    // Two messages with the same text. The second is then edited and the first deleted, so the
    // edit has to stay with its own message and not with its wording.
    for (const text of ['Hello', 'Hello']) await say(page, text);
    await input(page).fill('a draft');
    await input(page).press('Control+ArrowUp');
    await input(page).fill('Hello all');
    await choose(row(page, 'Hello').first().getByRole('button', { name: 'Message menu' }), 'Delete', { confirms: true });
    await expect(texts(page)).toHaveCount(1);
    await openChannel(page, 'level-9');
    // The channel now open has nothing written in it. The question is asked because of what was
    // left in cellar.
    await page.evaluate(() => location.assign('#corvanta_home_tile'));
    await expect(page.getByText('Do you want to discard your changes?')).toBeVisible();
    await button(page, 'Keep editing').click();

    await openChannel(page, 'cellar');
    await expect(input(page)).toHaveValue('Hello all');
    await input(page).press('Enter');
    await expect(texts(page)).toHaveText(['Hello all']);
    await expect(input(page)).toHaveValue('a draft');
  });

  test('what was half-written in a channel goes with it, and nobody is asked about it', async ({ app, site }) => {
    const [left, open] = [await newChannel(site, 'laundry'), await newChannel(site, 'kitchen')];
    const page = await app('resident@example.com', 'examples_chat_tile');
    // One draft is in a channel that was left, the other in the one that is open. Both have to be
    // forgotten when their channels go.
    for (const name of ['laundry', 'kitchen']) {
      await openChannel(page, name);
      await input(page).fill('a draft');
    }
    await left.remove();
    await open.remove();
    await expect(page.getByText('#kitchen has been deleted.')).toBeVisible();
    await page.evaluate(() => location.assign('#corvanta_home_tile'));
    // The page has been left without an answer to any question, which shows that none stood in the
    // way.
    await expect(button(page, 'Public')).toBeHidden();
  });
});

test('a search goes on in its dialog, and the emoji and suggestions leave the messages free again', async ({ portal }) => {
  const page = await portal('staff@example.com', '/examples/chat');
  // Typed key by key, because the focus moves to the dialog meanwhile. No letter may get lost
  // there, nor the space before the surname.
  await page.getByLabel('Universal search').pressSequentially('mia ');
  await expect(page.getByRole('combobox')).toBeFocused();
  await page.keyboard.type('reed');
  await expect(page.getByRole('combobox')).toHaveValue('mia reed');
  await page.getByRole('option', { name: /@mia/ }).click();

  const picker = page.getByLabel('Search emojis');
  // These are functions, so each way of leaving is carried out in its turn, after the picker has
  // been opened anew.
  const leaving = [() => page.keyboard.press('Escape'), () => input(page).click(), () => page.getByRole('log').click()];
  for (const leave of leaving) {
    await button(page, 'Emoji').click();
    await expect(picker).toBeVisible();
    await leave();
    await expect(picker).toBeHidden();
  }
  await input(page).fill('hello @mi');
  await expect(page.getByRole('option', { name: /@mia/ })).toBeVisible();
  await page.getByRole('log').click();
  await expect(page.getByRole('option')).toHaveCount(0);
});

test('the chat profile saves each change by itself, and is not left before that without a question', async ({ portal, site }) => {
  // A new account is used, since the names are changed here and other tests look for those of the
  // known people.
  const { email, member, admin } = await newAccount(site);
  await admin('POST', '/feature/core/corechatparticipant/api', { member_id: member, screen_name: 'kim', show_name: 1 });
  const page = await portal(email, '/examples/chat-profile');
  await page.getByRole('textbox', { name: 'Screen Name' }).fill('noodle');
  await page.getByRole('switch', { name: 'Notify on public channel message' }).click();
  await page.getByRole('switch', { name: 'Show real name' }).click();
  await page.getByRole('textbox', { name: 'First name' }).fill('Nora');
  await page.keyboard.press('Tab');
  const own = await site.as(email);
  const saved = { screen_name: 'noodle', notify_public: 1, show_name: 0, member_name: 'Nora Kim' };
  // There is no button to save, so the server is asked until all four changes have arrived.
  // Entering the chat returns one's own profile.
  await expect.poll(() => own('POST', '/examples/chat/enter')).toMatchObject(saved);
  await expect(page.locator('[data-own-name]')).toHaveText('Nora Kim');

  // This time the field is not left with Tab, so the change is still unsaved when the link is
  // pressed.
  await page.getByRole('textbox', { name: 'First name' }).fill('Norah');
  await stayAfterLink(page, 'Rooms');
  await expect.poll(() => own('POST', '/examples/chat/enter')).toMatchObject({ member_name: 'Norah Kim' });
});

test('the messages of somebody who was taken out of a channel keep their name', async ({ portal, site }) => {
  const channel = await newChannel(site, 'garden');
  const { chat_channel_id } = await channel.write('Who waters?');
  const admin = await site.as('admin@example.com');
  // An empty list takes out everybody, including Priya, who wrote the message.
  await admin('PUT', `/admin/core/corechatchannel/api/${chat_channel_id}`, { participants: [] });
  const page = await portal('resident@example.com', '/examples/chat');
  await openChannel(page, 'garden');
  await expect(row(page, 'Who waters?')).toContainText('Priya Nair');
});

test('an administrator edits a message as it was typed', async ({ portal, site }) => {
  const channel = await newChannel(site, 'moderated');
  // Messages are stored escaped. The form has to show the plain characters and escape them once
  // when saving, or every edit would add another layer.
  const { id } = await channel.write('Tea &amp; cake');
  const page = await portal('admin@example.com', `/admin/core_chat_message#edit/${id}`);
  await expect(input(page)).toHaveValue('Tea & cake');
  await input(page).fill('Tea & <cake>');
  await page.getByRole('button', { name: /^Save/ }).click();
  await expect.poll(channel.stored).toEqual(['Tea &amp; &lt;cake&gt;']);
});

test('an administrator neither finds nor joins a private channel of others by its name', async ({ portal, site }) => {
  const priya = await site.as('staff@example.com');
  const { id: participant_id } = await priya('POST', '/examples/chat/enter');
  // The random part keeps the name from meeting a channel of an earlier run.
  const name = `secret-${randomUUID().slice(0, 8)}`;
  const { id: chat_channel_id } = await priya('POST', '/feature/core/corechatchannel/api', { name, type: 'private', is_active: 1 });
  await priya('POST', '/feature/core/corechatchannelparticipant/api', { chat_channel_id, participant_id, is_owner: 1, is_active: 1 });

  const page = await portal('admin@example.com', '/examples/chat');
  await button(page, 'Public').click();
  await button(page, 'level-9').click();
  const searched = page.waitForResponse(/corechatchannel\/api.*secret/);
  await input(page).fill(`see #${name}`);
  // No options are also what the page shows before the search is answered. Only after the answer
  // does their absence mean something.
  await searched;
  await expect(page.getByRole('option', { name })).toHaveCount(0);
  await page.keyboard.press('Enter');
  await page.getByText(`#${name}`).click();
  await expect(page.getByText(`#${name} is private. Ask somebody in it to invite you.`)).toBeVisible();
  const members = await priya(
    'GET',
    `/feature/core/corechatchannelparticipant/api?CoreChatChannelParticipant_chat_channel_id=${chat_channel_id}`,
  );
  // Priya is still the one member, so pressing the name has not let the administrator in.
  expect(members).toHaveLength(1);
});
