/*
 * Tests the chat from outside, through its routes and its socket, with three people who are signed
 * in. channelOf builds a new server with one channel for each test and gives every person
 * functions that send requests in their name. All of them share one site, which acts for whoever
 * was set last, so a plain site.request needs its own site.as before it.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { serve } from '@hono/node-server';
import { expect, onTestFinished, test } from 'vitest';
import { WebSocket, type ClientOptions } from 'ws';
import type { Row } from '../../database';
import { closeSessionsOf } from '../../session/sessions';
import { serverForTest } from '../../testing';
import { pngOf } from '../../testing/png';

/**
 * api('message', 7) gives /feature/core/corechatmessage/api/7; without an id the address ends in a
 * slash, and a query can follow.
 */
const api = (name: string, id: unknown = '') => `/feature/core/corechat${name}/api/${id}`;

/** Ann owns a channel, Ben is in it, and Cy is a stranger to it. */
async function channelOf(type: string) {
  const site = serverForTest();
  async function person(name: string) {
    site.seed.login({ email: `${name}@example.com`, firstname: name, lastname: 'Lee' });
    function ask(...request: Parameters<typeof site.request>) {
      // Set anew before each request, so that a test can let people take turns in any order.
      site.as(`${name}@example.com`);
      return site.request(...request);
    }
    // This is the id of the participant, not of the login or the member. Messages and invitations
    // name people by it.
    const { id } = (await ask('POST', '/examples/chat/enter')).body;
    // The channel is declared further down, so this works only once it has been made; a call
    // before that would throw. What is in `more` comes last and can replace the channel or the
    // sender.
    const say = (message: string, more = {}) => ask('POST', api('message'), { message, chat_channel_id, chat_participant_id: id, ...more });
    const invite = (whom: Row, more = {}) => ask('POST', api('channelparticipant'), { chat_channel_id, participant_id: whom.id, ...more });
    const read = async () => (await ask('GET', `${api('message')}?expand=file`)).body.map((row: Row) => row.message);
    const change = async ({ id }: Row, flags: Row) => ask('PUT', api('channelparticipant', id), flags);
    return { id, ask, say, invite, read, change };
  }
  const [ann, ben, cy] = [await person('ann'), await person('ben'), await person('cy')];
  const chat_channel_id: number = (await ann.ask('POST', api('channel'), { name: 'plans', type })).body.id;
  // Ann gets her place by an invitation like Ben's. Both results are the rows that tie a person to
  // the channel, and change expects such a row, not a person.
  const anns = (await ann.invite(ann, { is_owner: 1, is_admin: 1 })).body;
  const bens = (await ann.invite(ben)).body;
  return { site, ann, ben, cy, anns, bens, channel: chat_channel_id };
}

const note = { file: 0, _file: { id: 0, name: 'note.txt', data: 'data:;base64,aGk=' } };

test('a private channel, its messages and its files are closed to a stranger, and to whoever was kicked', async () => {
  const { site, ann, ben, cy, bens, channel } = await channelOf('private');
  const address = `/site/files/${(await ben.say('note.txt', note)).body._file.file}`;
  // Goes straight to the app and not through site.request, so nobody is signed in for it.
  const withoutSession = async (path: string) => (await site.server.app.request(path)).status;
  // The second address keeps only the file name: files/a/b.txt would become files/b.txt. The name
  // alone does not open the file.
  expect([await withoutSession(address), await withoutSession(address.replace(/files\/.*\//, 'files/'))]).toEqual([200, 403]);

  await ann.change(bens, { is_active: 0 });
  // The address was given to Ben, and it stops working once he is no longer in the channel.
  expect(await withoutSession(address)).toBe(403);
  const own = `/site/files/${(await ann.say('note.txt', note)).body._file.file}`;
  expect(await withoutSession(own)).toBe(200);
  // Ann is still a member here, so what closes her address is the end of her sessions.
  closeSessionsOf(site.server.database, site.server.records('Core.User').first({ email: 'ann@example.com' })!.id);
  expect(await withoutSession(own)).toBe(403);
  for (const outsider of [cy, ben]) {
    expect(await outsider.read()).toEqual([]);
    // Reading answers as if the channel did not exist, while the attempts below are refused with a
    // 403.
    expect((await outsider.ask('GET', api('channel', channel))).status).toBe(404);
    expect((await outsider.ask('GET', '/feature/core/core/chatUniversalSearch/?query=plans')).body).toEqual([]);
    const tries = [
      await outsider.say('hi'),
      await outsider.invite(outsider),
      await outsider.invite(outsider, { chat_channel_id: undefined }),
      await outsider.change(bens, { is_active: 1 }),
      await outsider.ask('GET', address),
    ];
    expect(tries.map(({ status }) => status)).toEqual([403, 403, 403, 403, 403]);
  }
});

test('a picture of a private channel stands in the PDFs of its members, and not of whoever has found out its name', async () => {
  const { site, ann, cy } = await channelOf('private');
  const picture = { file: 0, _file: { id: 0, name: 'room.png', data: `data:;base64,${pngOf(10).toString('base64')}` } };
  // Only the name is kept, as somebody might have found it out, without the rest of the address.
  const file = (await ann.say('room.png', picture)).body._file.file.split('/').at(-1);
  const { id: tile_type_id } = site.server.records('Core.TileType').first({ type: 'CoreFileUploadQuestionTile' })!;
  async function picturesFor({ ask }: typeof ann) {
    const { id } = (await ask('POST', '/feature/core/coresubmission/api', { _submission_datas: [{ tile_type_id, data: [{ file }] }] }))
      .body;
    return (await ask('GET', `/site/files/Core/submission/${id}.pdf`)).body.match(/Subtype \/Image/g)?.length;
  }
  // Without any image match gives null, which becomes undefined here: the PDF that Cy gets has no
  // picture at all.
  expect([await picturesFor(ann), await picturesFor(cy)]).toEqual([2, undefined]);
});

test('anybody joins a public channel, without a rank; who left comes back, and who was kicked needs an admin', async () => {
  const { ann, ben, cy, anns, bens, channel } = await channelOf('public');
  const cys = (await cy.invite(cy, { is_owner: 1, is_admin: 1 })).body;
  expect(cys).toMatchObject({ is_owner: 0, is_admin: 0, is_active: 1 });
  // The rank is passed over without an error, and the star from the same request is still saved.
  expect((await cy.change(cys, { is_admin: 1, is_starred: 1 })).body).toMatchObject({ is_admin: 0, is_starred: 1 });
  // The steps build on each other, so their order matters: Cy leaves and comes back by himself,
  // while Ben, whom Ann has put out, gets in again only through her. 'Plans' is refused while
  // 'plans' exists, as case does not count, and the name is free again once that channel is
  // inactive.
  const steps = [
    [409, () => cy.invite(ben)],
    [403, () => cy.change(anns, { is_active: 0 })],
    [403, () => cy.ask('DELETE', api('channelparticipant', anns.id))],
    [403, () => cy.ask('PUT', api('channel', channel), { is_active: 0 })],
    [200, () => cy.change(cys, { is_active: 0 })],
    [200, () => cy.change(cys, { is_active: 1 })],
    [200, () => ann.change(bens, { is_active: 0 })],
    [403, () => ben.change(bens, { is_active: 1 })],
    [403, () => ben.ask('DELETE', api('channelparticipant', bens.id))],
    [403, () => cy.change(bens, { is_active: 1 })],
    [200, () => ann.change(bens, { is_active: 1 })],
    [422, () => cy.ask('POST', api('channel'), { name: 'Plans', type: 'private' })],
    [200, () => ann.ask('PUT', api('channel', channel), { is_active: 0 })],
    [200, () => cy.ask('POST', api('channel'), { name: 'plans', type: 'private' })],
  ] as const;
  // The source text of the step is the message of the check, so a failure shows which step it was.
  for (const [status, step] of steps) expect((await step()).status, String(step)).toBe(status);
});

test('a channel belongs to its founder, also when somebody else is in it first', async () => {
  const { ann, ben } = await channelOf('public');
  const values = { chat_channel_id: (await ann.ask('POST', api('channel'), { name: 'quick', type: 'public' })).body.id, is_owner: 1 };
  // The requests run in the order of the list, so Ben is in before Ann. Both ask to be owner, and
  // only she becomes it.
  expect([(await ben.invite(ben, values)).body.is_owner, (await ann.invite(ann, values)).body.is_owner]).toEqual([0, 1]);
});

test("a known uuid is the same message, and it is nobody's but its sender's", async () => {
  const { ann, ben } = await channelOf('private');
  const { id } = (await ben.say('first', { uuid: 'one' })).body;
  // The same id comes back, but the text is replaced, as Ann's reading shows further down.
  expect((await ben.say('second', { uuid: 'one' })).body.id).toBe(id);
  // In turn: using Ben's uuid, taking over his message, writing under his name, and writing
  // without a sender.
  const tries = [
    await ann.say('mine', { uuid: 'one' }),
    await ann.ask('PUT', api('message', id), { message: 'mine', chat_participant_id: ann.id }),
    await ann.say('forged', { chat_participant_id: ben.id }),
    await ann.say('of the system', { chat_participant_id: null }),
  ];
  expect(tries.map(({ status }) => status)).toEqual([403, 403, 403, 403]);
  expect(await ann.read()).toEqual(['second']);
  await ben.ask('PUT', api('message', id), { is_active: 0 });
  // The message keeps its place in the list and loses its text.
  expect(await ann.read()).toEqual([undefined]);
});

test('two people have one direct channel, hear of its messages, and know no more of each other than their names', async () => {
  const { site, ann, ben, cy } = await channelOf('public');
  const { id } = (await ann.ask('POST', '/examples/chat/direct', { participant_id: ben.id })).body;
  // It makes no difference which of the two asks: the second request finds the channel of the
  // first.
  expect((await ben.ask('POST', '/examples/chat/direct', { participant_id: ann.id })).body.id).toBe(id);
  const { member_id } = site.server.records('Core.ChatParticipant').get(ben.id);
  await ben.ask('GET', `/custom/core/core/registerPushEndpoint/${member_id}?token=a`);
  await ann.say('Are you in?', { chat_channel_id: id });
  // An array has to match in length too, so this is the only push, and Ann gets none for her own
  // message. The notice tells who wrote, not what.
  expect(site.server.outbox.list({ kind: 'push' })).toMatchObject([{ to: 'ben@example.com', body: '@ann has written to you.' }]);
  expect((await ben.invite(cy, { chat_channel_id: id })).status).toBe(403);
  // Cy asks for everything that hangs on Ben, and the answer must still hold no mail address and
  // no channel.
  const seen = (await cy.ask('GET', `${api('participant', ben.id)}?expand=member_id|chat_channel_participants|messages`)).body;
  expect(seen.member_name).toBe('ben Lee');
  expect(JSON.stringify(seen)).not.toMatch(/example\.com|chat_channel_id/);
});

test('a real name is told, and found by, only where its owner shows it', async () => {
  const { ann, ben, cy } = await channelOf('public');
  const nameFor = async (ask: typeof ann.ask) => (await ask('GET', api('participant', ben.id))).body.member_name;
  // "ben L" fits the real name "ben Lee" but not the screen name "ben", so a hit can come only
  // from the real name.
  const finds = async () => (await cy.ask('GET', `${api('participant')}?CoreChatParticipant_name=ben%20L`)).body.length;
  expect([await nameFor(cy.ask), await finds()]).toEqual(['ben Lee', 1]);
  await ben.ask('PUT', api('participant', ben.id), { show_name: 0 });
  // Once it is hidden, others get null and find nothing, while Ben still sees his own name.
  expect([await nameFor(cy.ask), await finds(), await nameFor(ben.ask)]).toEqual([null, 0, 'ben Lee']);
});

test('the search finds those who are here, however many have left', async () => {
  const { site, ann } = await channelOf('public');
  // Fifteen people, d to r, have a login that is not active, though their chat participants are.
  // Zoe sorts after them all, so she would be the first to drop out if they took up places in the
  // result.
  for (const name of [...'defghijklmnopqr', 'zoe']) {
    const { member } = site.seed.login({ email: `${name}@example.com`, lastname: 'Lee', active: Number(name === 'zoe') });
    site.seed.insert('Core.ChatParticipant', { member_id: member, screen_name: name, show_name: 1, is_active: 1 });
  }
  const found = (await ann.ask('GET', '/feature/core/core/chatUniversalSearch/?query=lee')).body;
  expect(found.map((row: Row) => row.screen_name)).toEqual(['ann', 'ben', 'cy', 'zoe']);
});

test('whoever is deleted leaves the chat, and what they wrote stays under their screen name', async () => {
  const { site, ann, ben, channel } = await channelOf('private');
  await ben.say('The keys are in the blue box.');
  const { member_id } = site.server.records('Core.ChatParticipant').get(ben.id);
  // Needed before the plain request below, which would otherwise be sent as the last person who
  // asked.
  site.as('admin@example.com');
  expect((await site.request('DELETE', `/feature/core/coremember/api/${member_id}`)).status).toBe(200);

  const [message] = (await ann.ask('GET', `${api('message')}?expand=chat_participant`)).body;
  // The real name is gone with the member, and the screen name takes its place.
  const sender = { screen_name: 'ben', member_name: 'ben', is_active: 0 };
  expect(message).toMatchObject({ message: 'The keys are in the blue box.', _chat_participant_id: sender });
  const { _participants } = (await ann.ask('GET', `${api('channel', channel)}?expand=participants`)).body;
  // Ben is still listed in the channel, but as inactive.
  expect(_participants.map((one: Row) => [one.id, one._chat_channel_participant.is_active])).toEqual([
    [ann.id, 1],
    [ben.id, 0],
  ]);
});

test('nobody takes the screen name of somebody else', async () => {
  const { site, ben } = await channelOf('public');
  const rename = async (screen_name: string, ask = ben.ask) => (await ask('PUT', api('participant', ben.id), { screen_name })).status;
  // 'Ann' is taken because 'ann' exists: case does not count here either.
  expect([await rename('Ann'), await rename('Benny')]).toEqual([422, 200]);
  site.as('admin@example.com');
  // An administrator is held to the same rule. The site's own request is passed in, since Ben's
  // would switch back to him.
  expect(await rename('ann', site.request)).toBe(422);
});

test('the socket lets in only the signed-in from its own pages, and tells only members', async () => {
  const { site, ann, ben, cy, bens } = await channelOf('private');
  // A socket needs a real server that listens, as the upgrade is an event of the HTTP server. Port
  // 0 lets the system pick a free one.
  const http = serve({ fetch: site.server.app.fetch, hostname: '127.0.0.1', port: 0 }).on('upgrade', site.server.sockets.upgrade);
  onTestFinished(() => void http.close());
  await once(http, 'listening');
  const open = (options?: ClientOptions) =>
    new WebSocket(`ws://127.0.0.1:${(http.address() as AddressInfo).port}/examples/chat/feed`, options);
  await expect(once(open({ origin: 'https://example.org' }), 'open')).rejects.toThrow('403');
  // Origin and Host agree with each other here, which is not enough: the host has to be one that
  // the site answers for.
  await expect(once(open({ origin: 'http://example.org', headers: { host: 'example.org' } }), 'open')).rejects.toThrow('421');

  async function listen(data: Row) {
    const [socket, heard] = [open(), [] as string[]];
    await once(socket, 'message');
    socket.send(JSON.stringify({ method: 'signIn', message_id: 'a', data }));
    // An accepted sign-in is answered with a message and a refused one closes the socket, so
    // whichever comes first ends the wait.
    await Promise.race([once(socket, 'message'), once(socket, 'close')]);
    // Listens only from here on, so the greeting and the answer to the sign-in are not among what
    // was heard. A frame without a text is noted as 'membership'.
    socket.on('message', frame => heard.push(JSON.parse(String(frame)).data.message ?? 'membership'));
    // Frames arrive in the order they were sent, so with the pong everything that the server sent
    // before it has been heard, without waiting for a fixed time.
    const all = () => new Promise(resolve => socket.once('pong', () => resolve(heard)).ping());
    return { isIn: socket.readyState === WebSocket.OPEN, all };
  }
  const ticketOf = async ({ ask }: typeof ann) => (await ask('POST', '/examples/chat/ticket')).body;
  const ticket = await ticketOf(ann);
  const [anns, hers, his] = [await listen(ticket), await listen(await ticketOf(cy)), await listen(await ticketOf(ben))];
  // A ticket works once: Ann's has been used above, and no ticket at all does not help either.
  expect([(await listen(ticket)).isIn, (await listen({})).isIn]).toEqual([false, false]);

  await ann.say('before');
  await ann.change(bens, { is_active: 0 });
  await ann.say('after');
  // The sockets stay as they are, but with the sessions gone the last message reaches nobody.
  site.server.database.run('DELETE FROM sessions');
  await ann.say('after the logout');
  // Ben still hears that his membership has changed, and nothing after that. Cy has signed in but
  // is no member, so her list stays empty.
  expect([await anns.all(), await his.all(), await hers.all()]).toEqual([['before', 'membership', 'after'], ['before', 'membership'], []]);
});
