/*
 * Checks what the portal's pages do in a browser under strain: tiles whose server fails, storage
 * that is blocked, errors nobody caught, narrow windows and above all paper. Paper is tested in
 * two ways. Most journeys switch the page to print styles and measure the live layout, with cutOff
 * searching it for hidden content; where the division into sheets matters, printedSheets makes a
 * real PDF and unpacks what is drawn on each sheet. Since print styles stay on until they are
 * taken back, loops that go on with the same page return it to the screen before the next round.
 */
import { inflateSync } from 'node:zlib';
import type { Page } from '@playwright/test';
import { dayOf } from '../src/lib/entity/dates';
import { expect, test } from './fixtures';
import { makePage, offerApp } from './pages';

const plugins = '**/feature/core/coreplugin/api*';
const tiles = { HtmlTile: { html: '<p>Written by an <b>administrator</b>, as markup</p>' }, AppSelectorTile: {} };

test('the tiles of a portal page come alive, and ask for nothing twice', async ({ page, portal, site }) => {
  const name = await offerApp(site);
  const requests: string[] = [];
  // Listens before the page is opened, so that the first requests are counted too.
  page.on('request', request => /\/(feature|custom|assets)\//.test(request.url()) && requests.push(request.url()));
  await portal('resident@example.com', `/${await makePage(site, tiles)}`);

  const sentence = page.getByText('Written by an administrator, as markup');
  await expect(sentence).toBeVisible();
  // The markup of an administrator must still behave as text in a sentence: bold within the line,
  // not a block of its own.
  await expect(sentence.locator('b')).toHaveCSS('display', 'inline');
  await expect(page.getByRole('main').getByRole('link', { name })).toBeVisible();
  const running = await page.evaluate(() => Object.keys(window.VESKA.tileApplications));
  // Three patterns for three running applications, in the order of their keys. The third belongs
  // to a tile that is not among those given to makePage.
  expect(running).toEqual(
    [/^core_html_tile_\d+$/, /^core_app_selector_tile_\d+$/, /^core_supermenu_tile_/].map(name => expect.stringMatching(name)),
  );
  // A Set drops repeats, so [a, b, a] would become [a, b] and differ. The lists are equal only if
  // no address was asked for twice.
  expect(requests).toEqual([...new Set(requests)]);
});

for (const [fault, answer, says] of [
  ['an error', { status: 500, json: { message: 'The database is away.' } }, 'The database is away.'],
  ['rubbish', { body: '<html>A proxy' }, 'The answer of the server could not be read.'],
  ['nothing', undefined, 'The server could not be reached.'],
] as const) {
  test(`a tile whose server answers ${fault} says so and can be tried again`, async ({ page, portal, site }) => {
    const name = await offerApp(site);
    // The entry without an answer aborts the request, which the page sees as a server that cannot
    // be reached.
    await page.route(plugins, route => (answer ? route.fulfill(answer) : route.abort()));
    await portal(null, `/${await makePage(site, tiles)}`);
    await expect(page.getByRole('alert')).toContainText(says);
    // One tile's failure must leave its neighbour on the page as it was.
    await expect(page.getByText('Written by an administrator')).toBeVisible();

    // The way to the server is opened before the button is pressed, or the second attempt would
    // meet the same fault.
    await page.unroute(plugins);
    await page.getByRole('button', { name: 'Try again' }).click();
    await expect(page.getByRole('main').getByRole('link', { name })).toBeVisible();
  });
}

test('the events for visitors are there also in a browser that blocks all cookies', async ({ page, portal }) => {
  // An init script runs before the scripts of the page, so these never get hold of a working
  // storage.
  await page.addInitScript(() => {
    const get = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError');
    };
    // The getter throws when the property is merely read, as in a browser that blocks cookies. A
    // check such as "if (window.localStorage)" would already fail.
    for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(window, name, { configurable: true, get });
  });
  await portal(null, '/whats-on');
  await expect(page.getByRole('main').getByRole('heading', { level: 2 }).first()).toBeVisible();
});

test('an error that nobody caught is told, and the page goes on', async ({ portal, pageErrors }) => {
  const page = await portal(null);
  // The error is thrown from a timer because one thrown directly would reject evaluate and end up
  // in the test, not among the uncaught errors of the page.
  await page.evaluate(
    () =>
      void setTimeout(() => {
        throw new Error('<b>Out of the blue</b>');
      }),
  );
  // The tags must be readable as text, which shows that the message was not taken for markup. The
  // s flag lets the dot cross line breaks.
  await expect(page.getByRole('dialog')).toContainText(/Something unexpected happened.*<b>Out of the blue<\/b>' on line/s);
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('link', { name: 'House rules' }).click();
  await expect(page.getByRole('heading', { name: 'Quiet hours' })).toBeVisible();
  // splice(0) hands over the recorded errors and empties the list at once; exactly the one thrown
  // above may be in it.
  expect(pageErrors.splice(0)).toHaveLength(1);
});

test('on paper a page is as long as what it holds, and so is the list in it', async ({ portal }) => {
  const page = await portal('admin@example.com', '/admin/core_page');
  const lastRow = page.locator('.veska-super-list-list-row').last();
  await lastRow.waitFor();
  await page.emulateMedia({ media: 'print' });
  // The distance from the last row to the end of the document. With a height of 2000 and a bottom
  // of 1900 it is 100; if the list still scrolled inside a page 900 high, it would be -1000.
  const below = await lastRow.evaluate(row => document.documentElement.scrollHeight - row.getBoundingClientRect().bottom);
  expect(below).toBeGreaterThan(0);
});

test('on paper nothing is cut off: not what scrolls, nor a long name in its cell, nor a note that explains an alert', async ({
  app,
  portal,
  site,
}) => {
  const admin = await site.as('admin@example.com');
  // 32 characters eight times over make 256, enough that the note cannot pass for a short one.
  const notes = 'Her phone went out without her. '.repeat(8);
  await admin('POST', '/admin/corvanta/corvantaauditlog/api', { student_id: 9, status: 'Curfew Breach', notes });
  // Each entry holds how to open a page, what must have appeared before measuring, and in two
  // cases a text to click first.
  for (const [open, last, first] of [
    [() => portal('corporate@example.com', '/residents/auditlog/9'), 'tbody > tr'],
    [() => portal('admin@example.com', '/admin/corvanta_audit_log'), 'tbody > tr'],
    [() => portal('admin@example.com', '/examples/board'), '.item-content-field', 'Welcome week'],
    [() => portal('resident@example.com', '/examples/chat'), '[role=log] time', 'rooftop-film-night'],
    [() => app('staff@example.com', 'corvanta_residents_tile'), 'tbody > tr'],
    [() => app('resident@example.com', 'corvanta_market_place_tile'), 'article'],
  ] as const) {
    const page = await open();
    if (first) await page.getByText(first, { exact: true }).first().click();
    await page.locator(last).last().waitFor();
    // Emulating print changes the styles but not the width of the layout, so the window is
    // narrowed separately.
    await page.setViewportSize({ width: 718, height: 1000 });
    await page.emulateMedia({ media: 'print' });
    // cutOff is sent to the browser and runs there, so it can use nothing from this module. The
    // address is passed along to tell which page failed.
    expect(await page.evaluate(cutOff), page.url()).toEqual([]);
    await page.emulateMedia({ media: 'screen' });
  }
});

test('on a tablet and on paper the note on an alert has more than a word to a line', async ({ portal, site }) => {
  const admin = await site.as('admin@example.com');
  await admin('POST', '/admin/corvanta/corvantaauditlog/api', { student_id: 9, status: 'Late', notes: 'She was at the library.' });
  const page = await portal('corporate@example.com', '/residents/auditlog/9');
  const note = page.getByText('She was at the library.');
  for (const [media, width] of [
    ['screen', 820],
    ['print', 718],
  ] as const) {
    await page.setViewportSize({ width, height: 1000 });
    await page.emulateMedia({ media });
    // Asked repeatedly, because the layout may still be settling after the width and the medium
    // have changed.
    await expect.poll(async () => (await note.boundingBox())?.width).toBeGreaterThan(150);
  }
});

test('on paper the menus say only where this is', async ({ portal }) => {
  const page = await portal('staff@example.com', '/residents/pelbrook-staff/property/1');
  const places = page.getByRole('navigation', { name: 'Portfolios' }).getByRole('link');
  for (const width of [1440, 1280]) {
    await page.setViewportSize({ width, height: 900 }); // In the narrower window the houses wait in a drawer.
    // Makes sure that the single link on paper is the work of the print styles. Hidden links do
    // not count for getByRole, so both many and none will do here.
    await expect(places).not.toHaveCount(1);
    await page.emulateMedia({ media: 'print' });
    await expect(places).toHaveText(['Wattle House']);
    await page.emulateMedia({ media: 'screen' });
  }
});

test('a page says at every width of which house it is', async ({ portal }) => {
  const page = await portal('staff@example.com', '/events/pelbrook-staff/property/2');
  for (const width of [320, 768, 1280, 1440]) {
    await page.setViewportSize({ width, height: 900 });
    // Counts what can be seen, not what is in the document: a name shown twice fails just as one
    // shown nowhere.
    await expect(page.getByText('Banksia Court', { exact: true }).filter({ visible: true })).toHaveCount(1);
  }
  await page.setViewportSize({ width: 1280, height: 900 });
  await page.getByRole('button', { name: 'Portfolios', exact: true }).click();
  await page.getByRole('link', { name: 'Saltbush Terrace' }).click();
  await expect(page.getByRole('banner')).toContainText('Saltbush Terrace');
});

test('the open property is in sight, however many portfolios stand above it', async ({ page, portal }) => {
  const open = page.getByRole('navigation', { name: 'Portfolios' }).getByRole('link', { name: 'Myrtle Row' });
  // So low a window cannot hold a long list, so the open property is in sight only if the page has
  // scrolled to it.
  await page.setViewportSize({ width: 1440, height: 300 });
  await portal('corporate@example.com', '/events/corporate/property/11');
  await expect(open).toBeInViewport();
  await page.getByRole('navigation', { name: 'Portfolios' }).getByRole('link', { name: 'Harbour' }).click();
  await expect(open).toBeHidden();
  await page.goBack();
  await expect(open).toBeInViewport();
  await page.setViewportSize({ width: 1280, height: 300 });
  await page.reload();
  await page.getByRole('button', { name: 'Portfolios', exact: true }).click();
  await expect(open).toBeInViewport();
});

test('on paper each sheet has the headings of its list', async ({ portal }) => {
  const page = await portal('admin@example.com', '/admin/core_page');
  await page.locator('.veska-super-list-list-row').last().waitFor();
  const headings = (await page.locator('thead').innerText()).replace(/\s/g, '');
  // Each list of letters is turned round so that the comparison starts with what was drawn last.
  const [first, second] = (await printedSheets(page)).map(sheet => sheet.match(/<\w+> Tj/g)!.toReversed()); // What stays in sight is drawn last.
  // The place of the first difference is the number of letters the two sheets share at that end: C
  // B A against C B X gives 2. Sheets that do not differ give -1 and fail.
  const same = first!.findIndex((letter, place) => letter !== second![place]);
  expect(same).toBeGreaterThanOrEqual(headings.length);
});

test('a month is printed on one sheet, with all that is folded in the window, and so is a week', async ({ portal, site }) => {
  const staff = await site.as('staff@example.com');
  for (const hour of [10, 12, 14]) {
    // For the hour 10 this gives the 15th of the current month from 10:00 to 11:00. The three
    // tours fall on one day, which is more than its cell shows in a low window.
    const [start, end] = [hour, hour + 1].map(at => `${dayOf().slice(0, 7)}-15 ${at}:00:00`);
    await staff('POST', '/feature/corvanta/corvantaevent/api', { name: 'House tour', start, end, property_id: 1, propertys: [1] });
  }
  const page = await portal('staff@example.com', '/events/pelbrook-staff/property/1');
  await page.setViewportSize({ width: 1366, height: 600 });
  const [tours, more] = [page.locator('.ec-event:visible', { hasText: 'House tour' }), page.getByRole('button', { name: /^\+\d+ more$/ })];
  await more.first().waitFor();
  // Emulating the print medium does not send this event, so the test sends it to have the calendar
  // unfold, and its counterpart below to have it fold again.
  await page.evaluate(() => dispatchEvent(new Event('beforeprint')));
  await expect(tours).toHaveCount(3);
  await expect(more).toHaveCount(0);
  await page.evaluate(() => dispatchEvent(new Event('afterprint')));
  await more.first().waitFor();

  // Lower, most months would leave the first sheet to the name of their house.
  await page.setViewportSize({ width: 1047, height: 718 });
  await page.emulateMedia({ media: 'print' });
  expect((await page.locator('.ec-title').boundingBox())?.y).toBeLessThan(150);
  await page.emulateMedia({ media: null });

  // Without what stands beside it, it begins low on the first sheet. Parted, a month had entries below the dates of another week, and a week
  // ended in the morning.
  const beside = '.portal-bar, .portfolio-bar, .portal-page :not(:has(.ec), .ec, .ec *)';
  await page.addStyleTag({
    content: `@media print { ${beside} { display: none !important } .veska-calendar-view { padding-top: 40rem } }`,
  });
  for (const view of ['month', 'week']) {
    await page.getByRole('button', { name: view, exact: true }).click();
    const letters = (await printedSheets(page)).map(sheet => sheet.match(/ Tj/g)!.length);
    // Exactly one sheet may carry more than 50 letters: counts of 12 and 400 pass, while a
    // calendar parted into 180 and 220 fails.
    expect(letters.filter(count => count > 50)).toHaveLength(1);
  }
});

test('on paper a switch keeps the ground that tells whether it is on', async ({ app, portal }) => {
  for (const [open, name] of [
    [() => portal('corporate@example.com', '/corporate/property#property/edit/1'), 'Archived'],
    [() => app('resident@example.com', 'corvanta_student_settings_tile'), 'Push notifications'],
  ] as const) {
    const page = await open();
    await page.emulateMedia({ media: 'print' });
    // Browsers may leave out backgrounds when printing. With "exact" they are asked to keep them,
    // and the switch says on or off by its ground.
    await expect(page.getByLabel(name)).toHaveCSS('print-color-adjust', 'exact');
  }
});

test('an address that changes while a tile is still loading is the one that the tile opens', async ({ page, portal }) => {
  let release = () => {};
  // The function given to a Promise runs at once, so release is the real one before anything can
  // call it.
  const held = new Promise<void>(resolve => (release = resolve));
  await page.route('**/assets/screens-*.js', route => held.then(() => route.continue()));
  await portal('admin@example.com', '/admin/core_currency');
  // Waits until a tile has been registered while its screens are still held back, which is the
  // very moment under test. VESKA itself may not be there yet, hence the question marks.
  await page.waitForFunction(() => Object.keys(window.VESKA?.tileApplications ?? {}).length);
  // Differs from the open address in its fragment alone, so the page is not loaded again and the
  // waiting tile has to notice the change.
  await page.goto('/admin/core_currency#create');
  release();
  await expect(page.getByRole('button', { name: 'Save' })).toBeVisible();
});

/** Runs in the page: what holds more than it shows. Texts that are only heard, and fields, are no part of it. */
const cutOff = () =>
  [...document.querySelectorAll('body *:not(input, select, textarea, [role=tablist])')]
    .filter(el => {
      const { overflowX, overflowY, clipPath } = getComputedStyle(el);
      // Two pixels of grace for rounding: 102 in 100 passes, 103 does not. Any overflow but
      // "visible" counts, so an area that scrolls is reported too.
      const isCut = (overflow: string, whole: number, shown: number) => overflow !== 'visible' && whole > shown + 2;
      const isHigher = isCut(overflowY, el.scrollHeight, el.clientHeight);
      // A clip path marks the texts meant for screen readers alone, and what is not visible at all
      // cannot be cut off.
      return clipPath === 'none' && el.checkVisibility() && (isHigher || isCut(overflowX, el.scrollWidth, el.clientWidth));
    })
    .map(el => `${el.className}: ${el.textContent.trim().slice(0, 50)}`);

/** What is drawn on each sheet, in the language of PDF: each letter by its number in the font. */
async function printedSheets(page: Page) {
  // latin1 turns each byte into one character and back again, so the packed parts survive being
  // searched as text.
  const file = (await page.pdf()).toString('latin1');
  const streams = [...file.matchAll(/FlateDecode[^]*?stream\r?\n([^]*?)endstream/g)];
  // Fonts and pictures are packed as well. Keeping the parts with the operator Tj, which draws
  // text, leaves the sheets in the order of the file.
  return streams.map(([, packed]) => inflateSync(Buffer.from(packed!, 'latin1')).toString('latin1')).filter(drawn => drawn.includes(' Tj'));
}
