/*
 * Plays two people who work on the same record, one in a browser and the other through requests to
 * the server. In each test the page loads the record first, the colleague's request changes it,
 * and then the page saves what it still holds. The order is essential: a change made before the
 * page has loaded would simply be shown there. Afterwards the record is read back from the server.
 * Where both wrote the same text, the page has to show the colleague's version and store nothing
 * until its user presses again.
 */
import type { Page } from '@playwright/test';
import type { Row } from '../src/lib/entity';
import { comeBack, expect, press, test } from './fixtures';
import { api, corporate, field, newHouse, openRow, openTab, unique } from './house';
import { makePage } from './pages';
import { rowOf } from './residents';

// One person has a record open while a colleague changes it. Both changes have to stand, unless both write the same text.

const admin = 'admin@example.com';
/**
 * Without an id the address ends in a slash, which serves for lists and new records. Some tests
 * append 0 and a filter to it, and get the one record with that slug.
 */
const core = (name: string, id: number | '' = '') => `/admin/core/core${name}/api/${id}`;
const saved = (page: Page, what: string) => expect(page.locator('.veska-message')).toContainText(`The ${what} has been saved.`);

test('in an administration', async ({ portal, site }) => {
  const ask = await site.as(admin);
  const { id } = await ask('POST', api('university'), { name: unique('Acacia') });
  const page = await portal(admin, `/admin/corvanta_university#edit/${id}`);
  // Filling waits for the field, so the form is loaded, with the old email, before the colleague
  // changes it. Saving must not write that old email back.
  await page.locator('#CorvantaUniversityContactName').fill('Ada');
  await ask('PUT', api('university', id), { email: 'new@example.org' });
  await press(page, 'Save University');
  await saved(page, 'university');
  expect(await ask('GET', api('university', id))).toMatchObject({ contact_name: 'Ada', email: 'new@example.org' });
});

test('in the list of universities, also in the same list of properties', async ({ portal, site }) => {
  const [ask, name] = [await site.as(corporate), unique('Banksia')];
  const { id } = await ask('POST', api('university'), { name, propertys: [1] });
  const page = await portal(corporate, '/corporate/property');
  await openTab(page, 'Universities');
  await openRow(page, name);
  await field(page, 'Contact Name').fill('Ada');
  await field(page, 'Reporting Properties').fill('saltbush');
  await page.getByRole('option', { name: 'Saltbush Terrace' }).click();
  // The list began as 1. The page adds Saltbush Terrace, which is 3, and the colleague adds 2.
  // Saved as a whole, either list would drop the other's entry, so 1, 2 and 3 are expected
  // together.
  await ask('PUT', api('university', id), { email: 'new@example.org', propertys: [1, 2] });
  await press(page, 'Update');
  // The button goes when the update is done. Reading the record earlier could find the old values.
  await expect(page.getByRole('button', { name: 'Update' })).toBeHidden();
  const stored = await ask('GET', `${api('university', id)}?expand=propertys`);
  expect(stored).toMatchObject({ contact_name: 'Ada', email: 'new@example.org' });
  expect(stored.propertys.toSorted()).toEqual([1, 2, 3]);
});

test('in a property that gets a portfolio, its first alert numbers, and where it has been deleted', async ({ portal, site }) => {
  const { ask, portfolio_id } = await newHouse(site);
  // The property starts in a portfolio without a name, and the colleague moves it to another one
  // while the form is open. The form must not move it back.
  const nameless = await ask('POST', api('portfolio'), { region_id: 1 });
  const house = await newHouse(site, { portfolio_id: nameless.id });
  const page = await portal(corporate, `/corporate/property/edit/${house.id}`);
  await field(page, 'Suburb').fill('Elmside');
  await ask('PUT', api('property', house.id), { portfolio_id });
  await press(page, 'Update');
  await expect(page).toHaveURL('/corporate/property');
  expect(await house.stored()).toMatchObject({ suburb: 'Elmside', portfolio_id });

  await page.goto(house.settings);
  await openTab(page, 'Alert Configuration');
  await page.getByRole('group', { name: 'Curfew Breach' }).getByRole('textbox').fill('+61400000001');
  // No numbers were stored when the page was opened, so both people create the first record. The
  // array below has one element: the page has to add its number to the colleague's record and not
  // make a second.
  await ask('POST', api('alertconfig'), { property_id: house.id, welfare_alert_phone: '+61400000002' });
  await press(page, 'Save');
  await expect(page.getByText('Alert settings saved')).toBeVisible();
  const numbers = async () => (await ask('GET', `${api('alertconfig')}?CorvantaAlertConfig_property_id=${house.id}`)) as Row[];
  expect(await numbers()).toMatchObject([{ curfew_breach_phone: '+61400000001', welfare_alert_phone: '+61400000002' }]);

  // Whom a colleague has added would hear of no call for help.
  const calls = page.getByRole('group', { name: 'Welfare' }).getByRole('textbox');
  await calls.fill('+61400000002, +61400000003');
  // Both add a number to the same field, one ending in 3 and the other in 4. This counts as one
  // text and is not merged: the page describes the colleague's version, and the server keeps it.
  const withTheirs = { welfare_alert_phone: '+61400000002, +61400000004' };
  await ask('PUT', api('alertconfig', (await numbers())[0]!.id), withTheirs);
  await press(page, 'Save');
  await expect(calls).toHaveAccessibleDescription(/\+61400000004/);
  expect(await numbers()).toMatchObject([withTheirs]);
  await press(page, 'Cancel');

  await page.goto('/corporate/property');
  // The row has to be on the page before the property is deleted. Removing what is already gone
  // then simply takes the row away.
  await rowOf(page, house.name).waitFor();
  await ask('DELETE', api('property', house.id));
  await rowOf(page, house.name).getByRole('button', { name: 'Remove' }).click();
  await press(page, 'Yes');
  await expect(rowOf(page, house.name)).toHaveCount(0);
});

test('in the note on a resident’s alert', async ({ portal, site }) => {
  const house = await newHouse(site);
  const { id: student_id } = await house.admit();
  const { id } = await house.admin('POST', api('auditlog'), { student_id, status: 'Welfare Alert', notes: 'No answer.' });
  const page = await portal(corporate, `/residents/auditlog/${student_id}`);
  await openRow(page, 'Welfare Alert');
  await page.getByLabel('Notes').fill('No answer.\nKnocked at her door.\nNo answer.');
  await house.ask('PUT', api('auditlog', id), { notes: 'No answer.\nHer parents are on their way.' });
  await press(page, 'Save Note');
  // Both have continued the same note, so nothing is saved over it. The colleague's line is shown
  // with the field instead.
  await expect(page.getByLabel('Notes')).toHaveAccessibleDescription(/Her parents are on their way\./);
  expect(await house.ask('GET', api('auditlog', id))).toMatchObject({ notes: 'No answer.\nHer parents are on their way.' });
});

test('in a menu, and where its links are put in order', async ({ portal, site }) => {
  const ask = await site.as(admin);
  await makePage(site, { SupermenuTile: {} });
  // The tile was made just now, so it is the last one by id.
  const { id } = (await ask('GET', `${core('supermenutile')}?sort=id`)).at(-1);
  const _supermenu_links = ['One', 'Two'].map((text, index) => ({ text, url: `/${text}`, order: index + 1 }));
  const { supermenu_links } = await ask('PUT', `${core('supermenutile', id)}?expand=supermenu_links`, { _supermenu_links });
  const link = core('supermenulink', supermenu_links[1]);
  const page = await portal(admin, '/menus');
  // The space after the id belongs to the pattern, or a row starting with 12 would match the id 1
  // too.
  await page
    .getByRole('row', { name: new RegExp(`^${id} `) })
    .getByRole('button', { name: 'Configure' })
    .click();
  // Waits until the links are loaded, so that the page still holds the old address of Two when the
  // colleague changes it.
  await expect(page.getByRole('button', { name: 'Move Two' })).toBeVisible();
  await ask('PUT', link, { url: '/elsewhere' });
  await page.getByRole('button', { name: 'Move Two' }).press('ArrowUp');
  // Moving Two up makes its order 1. The address has to remain the colleague's, so the move may
  // not write back the whole link.
  await expect.poll(() => ask('GET', link)).toMatchObject({ url: '/elsewhere', order: 1 });

  const { id: parent, childs } = await ask('POST', core('supermenulink'), { text: unique('Parent'), _childs: _supermenu_links });
  await page.goto('/admin/core_supermenu_link#order');
  await page.getByLabel('Parent', { exact: true }).focus();
  await page.getByLabel('Parent', { exact: true }).selectOption(String(parent));
  await press(page, 'Up: Two');
  await ask('PUT', core('supermenulink', childs[0]), { text: 'First' });
  await press(page, 'Save');
  await expect(page.getByText('The ordering has been modified.')).toBeVisible();
  // One was first and is second now that Two has gone up. The order comes from the page and the
  // new text from the colleague.
  expect(await ask('GET', core('supermenulink', childs[0]))).toMatchObject({ text: 'First', order: 2 });
});

test('in custom fields', async ({ portal, site }) => {
  const [ask, name] = [await site.as(admin), unique('To the garden side')];
  const root = '/feature/examples/examplesroomchange/api';
  const { id } = await ask('POST', root, { name, from_room: '1.15' });
  const change = `${root}/${id}`;
  const page = await portal(admin, '/examples/custom-fields');
  await press(page, name);
  await page.getByLabel('Best time of day').fill('Noon');
  const { _data_sets: sets } = await ask('GET', `${change}?expand=data_sets`);
  const keys = sets.find((set: Row) => set.name === 'Keys');
  const _data_submission_datas = [{ data_field_id: keys._data_fields[0].id, data: 1 }];
  // The colleague fills the set called Keys and another room while the page holds an answer about
  // the time of day. Both answers have to be stored.
  await ask('PUT', change, { to_room: '9.99', _data_submissions: [{ data_set_id: keys.id, _data_submission_datas }] });
  await press(page, 'Save Custom Fields');
  await saved(page, 'room change');
  const stored = await ask('GET', `${change}?expand=data_submissions`);
  expect(stored.to_room).toBe('9.99');
  const values = stored._data_submissions.flatMap((submission: Row) => submission._data_submission_datas).map((row: Row) => row.data);
  // The values are gathered from all submissions, and their order does not matter.
  expect(values).toEqual(expect.arrayContaining(['Noon', 1]));
});

test('in the settings of a tile, and where tiles are arranged', async ({ portal, site }) => {
  const ask = await site.as(admin);
  const slug = await makePage(site, { HtmlTile: { html: 'First' }, SiteLogoTile: {} });
  const { id, content_area_id } = await ask('GET', `${core('page')}0?CorePage_slug=${slug}`);
  const page = await portal(admin, `/admin/pages/page/${id}`);
  const tiles = await ask('GET', `/admin/pages/tiles/${content_area_id}`);
  const [text, logo] = tiles.map((tile: Row) => tile.id);
  const place = async (tile: number) => {
    const { row, column } = await ask('GET', core('pagetile', tile));
    return [row, column];
  };
  // The colleague's hand: puts the text tile alone into a given row and leaves the logo out of the
  // request.
  const moveText = (row: number) =>
    ask('PUT', `/admin/pages/tiles/${content_area_id}`, { tiles: [{ id: text, parent_id: 0, row, column: 1, order: 1 }] });
  await expect(page.locator('.placed-tile')).toHaveCount(2);
  await moveText(2);
  // The page moves the logo while it still believes the text to be in its old row. The text has to
  // stay in row 2, where the colleague put it.
  await page.locator('.placed-tile > header').last().getByRole('button', { name: 'Move' }).press('ArrowDown');
  await expect.poll(() => place(logo)).not.toEqual([0, 0]);
  expect(await place(text)).toEqual([2, 1]);

  await page.locator('.placed-tile > header').first().getByRole('button', { name: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'Html' }).fill('Changed');
  // Now the place changes while the settings are open. Saving the settings may write the text, but
  // not the old place.
  await moveText(3);
  await press(page, 'Save HtmlTile');
  await saved(page, 'html tile');
  expect(await place(text)).toEqual([3, 1]);
});

test('in the same text of a tile, which the second one reads before replacing it', async ({ portal, site }) => {
  const ask = await site.as(admin);
  const slug = await makePage(site, { HtmlTile: { html: '<p>First</p>' } });
  const { id } = await ask('GET', `${core('page')}0?CorePage_slug=${slug}`);
  const tile = core('htmltile', (await ask('GET', `${core('htmltile')}?sort=id`)).at(-1).id);
  const page = await portal(admin, `/admin/pages/page/${id}`);
  await page.locator('.placed-tile > header').getByRole('button', { name: 'Edit' }).click();
  const text = page.getByRole('textbox', { name: 'Html' });
  await text.fill('<p>Mine</p>');
  await ask('PUT', tile, { html: '<p>First, and a paragraph of hers</p>' });
  await press(page, 'Save HtmlTile');
  await expect(text).toHaveAccessibleDescription(/a paragraph of hers/);
  // The first press has stored nothing and has only shown the colleague's text.
  expect(await ask('GET', tile)).toMatchObject({ html: '<p>First, and a paragraph of hers</p>' });
  // Now that the other text has been shown, the same button replaces it.
  await press(page, 'Save HtmlTile');
  await saved(page, 'html tile');
  expect(await ask('GET', tile)).toMatchObject({ html: '<p>Mine</p>' });
});

test('in the notes of a card, which its writer reads before replacing them, and nobody replaces by moving it', async ({ portal, site }) => {
  const ask = await site.as(admin);
  const at = (name: string, id: number | '' = '') => `/feature/examples/examplesboard${name}/api/${id}`;
  const { id: board_id } = await ask('POST', at(''), { name: unique('Fair') });
  const { id: column_id } = await ask('POST', at('column'), { name: 'To do', board_id, order: 1 });
  const tent = await ask('POST', at('card'), { title: 'Tent', column_id, order: 1 });
  await ask('POST', at('card'), { title: 'Cake', column_id, order: 2 });
  const page = await portal(admin, `/examples/board#${board_id}`);
  const choose = async (menu: string, entry: string) => {
    await press(page, menu);
    await page.getByRole('menuitem', { name: entry }).click();
  };
  await choose('Options Tent', 'Edit');
  await page.getByLabel('Notes').fill('Blue');
  // The notes change on the server while the card is open with other notes typed in. Closing the
  // card is what tries to save them.
  await ask('PUT', at('card', tent.id), { notes: 'Hired from the scouts' });
  await press(page, 'Close');
  await expect(page.locator('.veska-message')).toContainText('A text has been changed meanwhile.');

  // Listens before the move and waits for its answer, so that the archiving comes after it.
  const moved = page.waitForResponse(response => response.request().method() === 'PUT');
  await choose('Move Tent', 'Move to Bottom');
  await moved;
  await choose('Options Tent', 'Archive');
  await press(page, 'Yes');
  // Two cards make the bottom order 2. Neither moving nor archiving has carried the refused notes
  // along.
  await expect.poll(() => ask('GET', at('card', tent.id))).toMatchObject({ notes: 'Hired from the scouts', order: 2, is_active: 0 });
  await comeBack(page);
  // The card was archived above, so it has to be made visible before it can be opened.
  await choose('Board Options', 'Show Archived Items');
  await choose('Options Tent', 'Edit');
  await expect(page.getByText('Hired from the scouts')).toBeVisible();
  // The refused text has been kept all this time. Its writer has now seen the other one, so trying
  // again replaces it.
  await press(page, 'Try again');
  await expect.poll(async () => (await ask('GET', at('card', tent.id))).notes).toBe('Blue');
});
