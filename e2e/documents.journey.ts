/*
 * Has residents and staff fill in, sign, send and correct check-ins, in the portal and in the app,
 * while connections break, crawl or answer with errors. The outcome is mostly read twice: on the
 * page, and from the server through the submitted function that comes with a new room change. That
 * second look shows whether a repeated or delayed sending still ended as one submission. In the
 * app the order counts: what is needed without a connection has to be loaded before it is cut.
 */
import { randomBytes } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { Page, Route } from '@playwright/test';
import { synced } from './device';
import { dot, drawOn, fillInCheckIn, newRoomChange, next, signAndSubmit, signAs, startCheckIn, submissions } from './documents';
import { expect, phone, press, test } from './fixtures';
import { admit, rowOf, search, staff } from './residents';

const resident = 'resident@example.com';
/**
 * The text may stand in several places, but the first of them has to be the visible one.
 */
const says = (page: Page, text: string) => expect(page.getByText(text).first()).toBeVisible();

test('a check-in branches by its answers, outlasts a failed save, and is reopened and changed', async ({ portal, site }) => {
  const { route, submitted } = await newRoomChange(site);
  const page = await portal(resident, `/examples/documents#${route}`);
  await startCheckIn(page);
  // Collects requests for questions made after the document was opened. The list has to be empty
  // at the end, through filling in, reopening and changing. Listening any earlier would count the
  // first load too.
  const asked: string[] = [];
  page.on('request', request => void (request.url().includes('questiontile/api') && asked.push(request.url())));

  await press(page, 'Next >>');
  await says(page, 'Room number is required');
  // Markup as a room number has to come out as plain text wherever it is shown: in the list and in
  // the reopened field.
  await page.getByLabel('Room number').fill('<img src=x onerror=alert(1)>');
  await page.getByLabel('Day of arrival').click();
  await page.getByRole('option').filter({ hasText: '15' }).click();
  await page.getByLabel('Room type').selectOption('Twin');
  await page.getByLabel('Laundry card').check();
  await next(page, 'Your room');

  await page.getByLabel('Needs a repair').check();
  await press(page, '7');
  // Twenty million bytes are over the limit. The refused file must leave no trace, as the stored
  // answer below has exactly one photo.
  await page.getByLabel('Photos').setInputFiles({ name: 'huge.jpg', mimeType: 'image/jpeg', buffer: Buffer.alloc(20_000_000) });
  await says(page, 'File is too big!');
  await press(page, 'OK');
  await page.getByLabel('Photos').setInputFiles({ name: 'desk.png', mimeType: 'image/png', buffer: dot });
  await next(page, 'Marks and damage');

  await page.getByLabel('What is damaged').fill('The blind');
  await drawOn(page.locator('.drawingCanvas canvas'));
  await next(page, 'The repair');
  await page.getByLabel('Notes for the house').fill('After **ten** ');
  // The space and the # in the name would break an address that is not encoded. The picture is
  // fetched by its stored address further down.
  await page.locator('[id$=-image-upload]').setInputFiles({ name: 'blind #1.png', mimeType: 'image/png', buffer: dot });
  await next(page, 'About you');

  await page.getByLabel('University').selectOption({ index: 1 });
  await page.getByLabel('Other houses you visit').fill('Banksia');
  await page.getByRole('option', { name: 'Banksia Court' }).click();
  await page.getByPlaceholder('Name', { exact: true }).fill('Helen Reed');
  await press(page, 'Next >>');
  await says(page, 'Phone is required');
  await page.getByPlaceholder('Phone').fill('0491 570 156');
  await next(page, 'Sign');
  await press(page, '<< Back');
  await expect(page.getByPlaceholder('Name', { exact: true }).last()).toHaveValue('Helen Reed');
  await next(page, 'Sign');

  await press(page, 'Finish');
  await says(page, 'Signature is required');
  await page.getByLabel('Name of the signer').fill('Mia');
  // A name without a drawing is not a signature, so the document has to stay on this slide.
  await press(page, 'Finish');
  await expect(page.locator('.sigPad')).toBeVisible();

  // The server takes the first try, but its response is lost.
  await signAs(page, 'Mia Nguyen');
  // fetch passes the request on to the server and abort throws the response away. The page sees a
  // failure though the submission is stored, and the next try goes through untouched.
  await page.route(`**${submissions}?*`, request => request.fetch().then(() => request.abort()), { times: 1 });
  await press(page, 'Finish');
  await says(page, 'An unknown error has occurred');
  // However many requests come of the failed try and the double click, one submission has to
  // remain: the array compared below has one element.
  await page.getByRole('button', { name: 'Finish' }).dblclick();
  await expect(page.getByRole('row').nth(1)).toHaveText(
    /Mia Nguyen\s*<img src=x onerror=alert\(1\)>\s*15-\d\d-\d{4}\s*Needs a repair\s*15/,
  );
  const all = await submitted();
  // Drawings are stored URI encoded: %3Cimg is the start of an img tag, and data%3Aimage%2Fpng
  // that of a data address.
  expect(all).toMatchObject([
    {
      'Room type': { option: 'Twin' },
      'Handed to you': [{ option: 'Laundry card' }],
      'Cleanliness on arrival': { value: 7 },
      Photos: [{ id: expect.any(Number), file: expect.stringMatching(/^desk-.*png$/), data: false }],
      'Mark the place': { json: expect.stringContaining('marker'), toUrl: expect.stringMatching(/^%3Cimg/) },
      'Notes for the house': { text: expect.stringMatching(/^After \*\*ten\*\* !\[\]\(.*getImage.*\)$/) },
      University: { id: expect.any(Number) },
      'Other houses you visit': [{ name: 'Banksia Court' }],
      'Emergency contacts': [{ id: null, name: 'Helen Reed', phone: '0491 570 156' }],
      Signature: { entity: 'Mia Nguyen', signature: { toUrl: expect.stringMatching(/^data%3Aimage%2Fpng/) } },
    },
  ]);
  const [, picture] = /\((.*)\)/.exec(JSON.stringify(all[0]!['Notes for the house']))!;
  expect((await page.request.get(picture!)).headers()['content-type']).toBe('image/png');

  await page.getByRole('button', { name: /^Edit / }).click();
  await page.getByLabel('Room number').fill('Not kept');
  await next(page, 'Your room');
  await press(page, 'Cancel');
  await press(page, 'Keep editing');
  // The first Back goes to the slide before, with the unsaved value still in it. From the first
  // slide the second would leave the document, so it has to ask.
  await page.goBack();
  await expect(page.getByLabel('Room number')).toHaveValue('Not kept');
  await page.waitForFunction(() => history.state.isSpare); // Until the first Back is over the browser drops the next one.
  await page.goBack();
  await press(page, 'Discard');
  await page.getByRole('button', { name: /^Edit / }).click();
  await expect(page.getByLabel('Room number')).toHaveValue(/^<img/);
  await next(page, 'Your room');
  await page.getByLabel('As new').check();
  await next(page, 'About you');
  await press(page, '<< Back');
  await next(page, 'About you');
  await next(page, 'Sign');
  await expect(page.getByRole('img', { name: 'Signature' })).toBeVisible();
  await press(page, 'Finish');
  await expect(page.getByRole('row').nth(1)).toContainText('As new');
  // Built from what was stored before, so that toEqual also proves that the answers not touched
  // here came through the change as they were.
  const changed: (typeof all)[0] = { ...all[0], 'State of the room': expect.objectContaining({ option: 'As new' }) };
  for (const question of ['What is damaged', 'Mark the place', 'Notes for the house']) delete changed[question]; // A room as new skips them.
  expect(await submitted()).toEqual([changed]);
  expect(asked).toEqual([]);

  await page.getByRole('button', { name: /^Email / }).click();
  await page.locator('#EmailName').fill('Helen');
  await page.locator('#EmailEmail').fill('helen.reed@example.org');
  await press(page, 'Send Email');
  await says(page, 'The email has been sent.');
  expect(await site.outbox({ to: 'helen.reed@example.org' })).toMatchObject([
    { body: expect.stringContaining('State of the room: As new') },
  ]);
});

test('an administrator corrects what a resident has finished', async ({ portal, site }) => {
  const { route, submitted } = await newRoomChange(site);
  const page = await portal(resident, `/examples/documents#${route}`);
  await fillInCheckIn(page, 'B7');
  await press(page, 'Finish');
  await says(page, 'The document has been saved.');

  await portal('admin@example.com', '/examples');
  await page.goto(`/examples/documents#${route}`);
  await page.getByRole('link', { name: 'Room check-in' }).click();
  await page.getByRole('button', { name: /^Edit / }).click();
  await page.getByLabel('Room number').fill('B8');
  // The slides between are left out, so the answers filled in before have to be the kind that
  // skips them.
  for (const slide of ['Your room', 'About you', 'Sign']) await next(page, slide);
  await press(page, 'Finish');
  await says(page, 'The document has been saved.');
  // The signature has to stay the resident's, though an administrator saved the document last.
  expect(await submitted()).toMatchObject([{ 'Room number': { text: 'B8' }, Signature: { entity: 'Mia Reed' } }]);
});

/**
 * The request reaches the server in the first case and never does in the second. So the copy kept
 * on the device meets a submission that is already there once, and none the other time.
 */
const mishaps: [fate: string, message: string, answer: (request: Route) => Promise<void>][] = [
  ['whose response is lost', 'saved locally', request => request.fetch().then(() => request.abort())],
  ['from an old app', 'Please update.', request => request.fulfill({ status: 400, json: { message: 'Please update.', version: 99 } })],
];

/**
 * Offline, the browser itself knows that there is no connection. With aborted requests it still
 * believes to be online, so the app has to find out from the failures.
 */
const cellars: [fate: string, enter: (page: Page) => Promise<unknown>][] = [
  ['has lost the connection', page => page.context().setOffline(true)],
  ['has a connection through which nothing comes', page => page.route('**/feature/**', request => request.abort())],
];

test.describe('in the app', () => {
  test.use(phone);

  test('a check-in whose connection is cut after the first slide is kept, and sent once', async ({ app, context, site }) => {
    const { route, submitted } = await newRoomChange(site);
    const page = await app(resident, `examples_room_change_documents_tile/${route}`);
    await startCheckIn(page);
    await page.getByLabel('Room number').fill('A204');
    // Signing comes long after the cut, so what it needs has to be loaded by now. The wait for a
    // quiet network lets other loads finish too.
    await page.waitForFunction(() => performance.getEntriesByType('resource').some(({ name }) => name.includes('signing-surface')));
    await page.waitForLoadState('networkidle');
    await context.setOffline(true);

    await next(page, 'Your room');
    await page.getByLabel('A few marks').check();
    await press(page, '9');
    await next(page, 'Marks and damage');
    await page.getByLabel('What is damaged').fill('A scratch');
    // The repair is passed over: a room with a few marks is asked about the damage but needs no
    // repair.
    await next(page, 'About you');
    await page.getByLabel('University').selectOption('Kestrel College');
    await next(page, 'Sign');
    await signAs(page, 'Mia Nguyen');
    await press(page, 'Finish');
    await says(page, 'The safety document has been saved locally');
    await says(page, 'A204');

    await page.getByRole('button', { name: /^Email / }).click();
    await page.locator('#EmailName').fill('Sam');
    await page.locator('#EmailEmail').fill('sam.ito@example.org');
    await press(page, 'Send Email');
    await says(page, 'You appear to currently be offline');

    // The documents come from the device now.
    await page.goBack();
    await page.getByRole('link', { name: 'Room check-in' }).click();
    await page.getByRole('button', { name: /^Edit / }).click();
    await expect(page.getByLabel('Room number')).toHaveValue('A204');
    expect(await submitted()).toEqual([]);

    await context.setOffline(false);
    // The email refused a moment ago is sent after all when the connection returns. It is polled
    // for first, and by then the check-in has to be on the server, which is read just once.
    await expect.poll(() => site.outbox({ to: 'sam.ito@example.org' })).toHaveLength(1);
    expect(await submitted()).toMatchObject([
      { 'What is damaged': { text: 'A scratch' }, University: { name: 'Kestrel College' }, Signature: { entity: 'Mia Nguyen' } },
    ]);
  });

  test('a check-in that is first opened without a connection has its questions, and stays open when it is back', async ({
    app,
    context,
    site,
  }) => {
    const { route } = await newRoomChange(site);
    const page = await app(resident, `examples_room_change_documents_tile/${route}`);
    await page.waitForFunction(() => performance.getEntriesByType('resource').some(({ name }) => name.includes('signing-surface')));
    await page.waitForLoadState('networkidle');
    await context.setOffline(true);
    await startCheckIn(page);
    await page.getByLabel('Room number').fill('A204');
    await context.setOffline(false);
    // The room number is required, so this step would be refused if the return of the connection
    // had reloaded the form or emptied it.
    await next(page, 'Your room');
  });

  for (const [fate, enter] of cellars)
    test(`whoever ${fate} at one room change goes on to the next`, async ({ app, page, site }) => {
      await newRoomChange(site);
      // The copy on the device is all there is to read from later on. synced has to open the app
      // itself, as its script must be in place before the page loads.
      await synced(page, () => app(resident, 'examples_room_change_documents_tile/'));
      const change = page.getByRole('link', { name: 'To the garden side' }).first();
      await change.click();
      await expect(page.getByRole('link', { name: 'Room check-in' })).toBeVisible();
      await page.waitForLoadState('networkidle');
      await enter(page);
      await page.goBack();
      await change.click();
      await startCheckIn(page);
    });

  for (const [fate, message, answer] of mishaps)
    test(`a check-in ${fate} goes to the device, and is still one on the server`, async ({ app, site }) => {
      const { route, submitted } = await newRoomChange(site);
      const page = await app(resident, `examples_room_change_documents_tile/${route}`);
      await fillInCheckIn(page, 'B7');
      await page.route(`**${submissions}?expand=all`, answer, { times: 1 });
      // Waits for the answer to the request by which the device hands in its changes. It is set up
      // before Finish, since that may follow at once.
      const pushed = page.waitForResponse(response => !!response.request().postData()?.includes('"changes"'));
      await press(page, 'Finish');
      await says(page, message);
      await pushed;
      // The copy of the device and the one on the server must appear as a single row.
      await expect(page.getByText('B7')).toHaveCount(1);
      expect(await submitted()).toMatchObject([{ 'Room number': { text: 'B7' } }]);
    });

  test('a check-in whose answer takes long to arrive is waited for while it moves', async ({ app, page, site }) => {
    const { route } = await newRoomChange(site);
    // The clock has to be replaced before the app opens, so that the timers of the app run on it.
    await page.clock.install();
    await app(resident, `examples_room_change_documents_tile/${route}`);
    await startCheckIn(page);
    await page.getByLabel('Room number').fill('A204');
    await next(page, 'Your room');
    await page.getByLabel('A few marks').check();
    await press(page, '9');
    await next(page, 'Marks and damage');
    // 300,000 random bytes become 400,000 characters, which hardly shrink below the original size
    // when compressed. At 60,000 bytes a second the answer takes five seconds or more.
    await page.getByLabel('What is damaged').fill(randomBytes(300_000).toString('base64')); // The server's answer holds it too.
    await next(page, 'About you');
    await next(page, 'Sign');
    await signAs(page, 'Mia Nguyen');
    const line = await page.context().newCDPSession(page);
    await line.send('Network.emulateNetworkConditions', { offline: false, latency: 0, downloadThroughput: 60_000, uploadThroughput: -1 });
    const answered = page.waitForResponse(`**${submissions}?expand=all`);
    await press(page, 'Finish');
    // This is fulfilled as soon as the headers are there, while the body is still on its way.
    await answered;
    // Each round lets a real second pass, in which more of the body arrives, and then moves the
    // clock of the page on by 20 seconds. Over 40 seconds pass for the app, and it must not give
    // up while data keeps coming.
    for (const _ of [1, 2]) {
      await page.waitForTimeout(1000);
      await page.clock.fastForward(20_000);
    }
    await says(page, 'The document has been saved.');
  });
});

test('a minor signs in with a signature, which is read, exported and deleted afterwards', async ({ portal, site }) => {
  const robin = await admit(site, '=Latecomer, Jr');
  const page = await portal(staff, `${robin.list}/sign-in`);
  await search(page, 'Latecomer');
  await rowOf(page, 'Latecomer').getByText('Robin').click();
  await press(page, 'Confirm details');
  await expect(page.locator('#CoreQuestionSignatureSingleSignatureEntity')).toHaveValue('Robin =Latecomer, Jr');
  await press(page, 'Submit');
  await says(page, 'Signature is required');
  await signAndSubmit(page);
  await says(page, 'has been signed in.');
  const { status, member_id, property_id } = await robin.stored();
  expect(status).toBe('Ok');

  await portal('admin@example.com', '/admin/corvanta_check_in_form');
  await page.getByRole('row', { name: 'Evening sign-in' }).getByRole('link', { name: 'View Submissions' }).click();
  // Export is pressed after the first link of the list has appeared, while the wait for the
  // download is already running and cannot miss it.
  const [file] = await Promise.all([
    page.waitForEvent('download'),
    page
      .getByRole('link', { name: /^View / })
      .first()
      .waitFor()
      .then(() => press(page, 'Export CSV')),
  ]);
  expect(file.suggestedFilename()).toBe('Evening sign-in.csv');
  // The comma puts the name in quotes. The equals sign is not at the start of the cell, so no
  // apostrophe goes before it.
  expect(await readFile(await file.path(), 'utf8')).toContain(`,${member_id},${property_id},"Robin =Latecomer, Jr"\r\n`);

  await page
    .getByRole('link', { name: /^View / })
    .first()
    .click();
  await says(page, 'Robin =Latecomer, Jr');
  await expect(page.getByRole('img', { name: 'Signature' })).toBeVisible();
  // The last part of the address is the id of the submission. Searching for it leaves two rows,
  // the header and this one, so the delete button below is certain to be its own.
  const id = page.url().split('/').at(-1)!;
  await press(page, 'Back');
  await page.getByLabel('Search by ID').fill(id);
  await press(page, 'Search');
  await expect(page.getByRole('row')).toHaveCount(2);
  await page.locator('.veska-delete-button').click();
  await press(page, 'Yes');
  await says(page, 'The submission has been deleted.');
});
