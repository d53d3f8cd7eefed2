/*
 * Measures a chat channel with 50 listeners connected and 2,000 messages stored. A site is filled
 * by addCrowd, each listener signs in over a web socket of its own, and then a browser page opens
 * the channel as the seeded staff member. That one page goes through the stages in order: loading
 * older pages, sending, typing and scrolling. The later stages therefore run with the long list
 * that the first one has built up.
 */
import { once } from 'node:events';
import type { ElementHandle, Page } from '@playwright/test';
import { WebSocket } from 'ws';
import { seedPassword, test, type Site } from '../e2e/fixtures';
import type { Database } from '../server/database';
import { siteWith, upTo, word } from './crowd';
import { medianOf, report, withProcessorTime } from './measure';

/**
 * A subquery in brackets, so that it can stand as a single value in each row of the inserts below.
 */
const channel = `(SELECT id FROM plugin_core_chat_channels WHERE name = 'rooftop-film-night')`;

/** 50 further members who can sign in, and 2,000 messages. */
const addCrowd = (database: Database) =>
  database.script(`
    ${upTo(50)} INSERT INTO plugin_core_members (id, firstname, lastname, active) SELECT 900000 + n, ${word}, ${word}, 1 FROM numbers;
    ${upTo(50)} INSERT INTO plugin_core_users (member_id, email, password, active, accepted_eula)
    SELECT 900000 + n, 'chat' || n || '@example.org', password, 1, 1 FROM numbers, plugin_core_users WHERE email = 'staff@example.com';
    ${upTo(50)} INSERT INTO plugin_core_chat_participants (id, member_id, screen_name, is_active) SELECT 900 + n, 900000 + n, ${word}, 1 FROM numbers;
    ${upTo(50)} INSERT INTO plugin_core_chat_channel_participants (chat_channel_id, participant_id, is_active) SELECT ${channel}, 900 + n, 1 FROM numbers;
    ${upTo(2000)} INSERT INTO plugin_core_chat_messages (uuid, message, chat_channel_id, chat_participant_id, is_active, created, modified)
    SELECT 'message ' || n, ${word} || ' says **hello** to @tom :tada:', ${channel}, 901 + n / 3 % 50, 1, datetime('now', '-2 days'), datetime() FROM numbers`);

async function listener(site: Site, number: number) {
  const ask = await site.as(`chat${number}@example.org`);
  const socket = new WebSocket(`${site.address.replace('http', 'ws')}/examples/chat/feed`);
  // The feed speaks first, and the ticket goes out after that message. The second wait is for the
  // answer, so a socket that is returned does not take it for a chat message later. An error on
  // the socket makes either wait fail.
  await once(socket, 'message');
  socket.send(JSON.stringify({ method: 'signIn', data: await ask('POST', '/examples/chat/ticket') }));
  await once(socket, 'message');
  return socket;
}

/** Runs in the page. */
async function send() {
  const [input, list] = [document.querySelector('textarea')!, document.querySelector('[role=log] ol')!];
  // Wall-clock time, because the test subtracts it from a Date.now() taken in Node.
  // performance.now() counts from a different start in each process.
  const [before, pressed] = [list.childElementCount, Date.now()];
  input.value = 'See you there';
  input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  // Starts at -1 so that the first frame counts as 0: a message listed by the first frame after
  // Enter is not late, one listed by the second is 1 late.
  let framesLate = -1;
  do {
    await new Promise(requestAnimationFrame);
    framesLate++;
  } while (list.childElementCount === before);
  return { pressed, framesLate };
}

const scrollFrames = (page: Page, count: number) =>
  page.locator('[role=log]').evaluate(async (list, frames) => {
    for (let frame = 0; frame < frames; frame++) {
      // Each step waits for a frame, so 100 frames scroll up by up to 12,000 px in all, and less
      // if the top is reached.
      list.scrollTop -= 120;
      await new Promise(requestAnimationFrame);
    }
  }, count);

/** How far the message at the top has moved once the page before it is there. */
const loadOlderPage = (log: ElementHandle<Element>) =>
  log.evaluate(async list => {
    // The first message tells when the older page has arrived, as it then gets a sibling before
    // it. The second one is the message whose position is compared.
    const [first, read] = list.querySelector('ol')!.children;
    list.scrollTop = 0;
    const { top } = read!.getBoundingClientRect();
    // Ends only when something is put before the first message, so this may be called only while
    // older messages are left.
    while (!first!.previousElementSibling) await new Promise(requestAnimationFrame);
    return Math.abs(read!.getBoundingClientRect().top - top);
  });

test('a channel of 50 connected members and 2,000 messages', async ({ page }) => {
  // The messages are dealt out in threes by integer division: 3, 4 and 5 all belong to participant
  // 901 + 1 = 902, and after 50 writers it starts again.
  const site = await siteWith(addCrowd);
  const sockets: WebSocket[] = [];
  for (let number = 1; number <= 50; number++) sockets.push(await listener(site, number));
  await page.request.post(`${site.address}/feature/core/core/login/local`, {
    data: { email: 'staff@example.com', password: seedPassword },
  });
  await page.goto(`${site.address}/examples/chat`);
  await page.getByRole('button', { name: 'rooftop-film-night' }).click();

  const log = (await page.waitForSelector('[role=log]'))!; // Once: finding it again among 2,000 messages would be counted as well.
  let moved = 0;
  // These are 39 pages. The fortieth is loaded separately below, to time it while the list is at
  // its longest.
  for (let pages = 1; pages < 40; pages++) moved = Math.max(moved, await loadOlderPage(log));
  const last = await withProcessorTime(page, () => loadOlderPage(log));
  report('an older page moves the reading position by', { value: Math.max(moved, last.value), unit: 'px', limit: 1 });
  report('the last older page, in processor time', { value: last.processorTime, unit: 'ms', limit: 100 });

  let framesLate = 0;
  const delivery = await medianOf(9, async () => {
    // All 50 sockets listen before the message is sent, or a fast delivery would be missed. The
    // time is taken once the last of them has heard it.
    const heard = Promise.all(sockets.map(socket => once(socket, 'message'))).then(Date.now);
    const sent = await page.evaluate(send);
    // The worst of the nine runs is kept, while the delivery time is their median.
    framesLate = Math.max(framesLate, sent.framesLate);
    return (await heard) - sent.pressed;
  });
  report('frames before a sent message is listed', { value: framesLate, unit: '', limit: 0 });
  report('from Enter until all 50 have it', { value: delivery, unit: 'ms', limit: 100 });

  const text = 'The quick brown fox jumps over the lazy dog';
  await page.locator('textarea').focus();
  // The pause of 20 ms between keys is idle time and does not count as processor time. The total
  // is divided by the 43 characters of the text.
  const typing = await withProcessorTime(page, () => page.keyboard.type(text, { delay: 20 }));
  report('a typed key, in processor time', { value: typing.processorTime / text.length, unit: 'ms', limit: 16 });
  const scrolling = await withProcessorTime(page, () => scrollFrames(page, 100));
  report('a frame of scrolling, in processor time', { value: scrolling.processorTime / 100, unit: 'ms', limit: 16 });
  await site.stop();
});
