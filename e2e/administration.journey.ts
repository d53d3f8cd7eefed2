/*
 * Drives the administration in a browser while preparing and checking records through the site's
 * own API. A test is generated from each administered entity's definition, and the helpers create,
 * find, change and remove do the steps that this definition offers. The tests after them each play
 * through one special case, such as a held request, a refused save or a change made by somebody
 * else meanwhile. Test data gets names from unique, since records of other journeys may be in the
 * same lists.
 */
import type { Locator, Page, Route } from '@playwright/test';
import '../src/entities';
import { columnsOf, namingExpandOf } from '../src/lib/admin/columns';
import { namesOf } from '../src/lib/admin/naming';
import { blank } from '../src/lib/data';
import { searchOf } from '../src/lib/data/query';
import { allEntities, entityOf, isAdministered, pluralOf, type Entity } from '../src/lib/entity';
import { expect, holdRequest, phone, seedPassword, Site, test } from './fixtures';
import { makePage } from './pages';

const admin = 'admin@example.com';
/**
 * For example, featureName Corvanta with snakeName university_contact_details gives
 * /admin/corvanta_university_contact_details.
 */
const addressOf = ({ featureName, snakeName }: Entity) => `/admin/${featureName.toLowerCase()}_${snakeName}`;
/**
 * Without exact, Playwright matches part of a name, so 'Delete' would also find 'Delete
 * Region(s)'.
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
/**
 * Returns the promise of the expectation, so a caller has to await it or a failure goes unnoticed.
 */
const message = (page: Page, text: string) => expect(page.locator('.veska-message')).toContainText(text);

let made = 0;
/**
 * The process id keeps parallel workers apart and the counter keeps calls within one worker apart:
 * the third call in process 412 gives zz412x3.
 */
const unique = () => `zz${process.pid}x${++made}`;

test.describe('every kind of record can be made, found, changed and deleted as its definition offers', () => {
  // This loop runs while the tests are being collected, so the entities must be known by then; the
  // import without names above is there for its side effects.
  for (const entity of allEntities().filter(isAdministered)) {
    test(entity.name, async ({ portal, site }) => {
      // An entity without an admin definition, or one that does not narrow it, goes through all
      // three steps.
      const { only = ['create', 'edit', 'delete'], list } = entity.admin || {};
      const request = await site.as(admin);
      // Has a body to send just for the kinds listed in given.
      const make = ({ name, urls }: Entity) => request('POST', urls.admin, given[name]);
      // A required relation needs something to choose, so a record of the other kind is made
      // beforehand where given has a sample for it.
      for (const { field } of entity.relations) if (field.required && given[field.to]) await make(entityOf(field.to));
      if (entity.admin && entity.admin.requires?.includes('logic_id')) {
        // The seeded logics stay as they are: their documents are published. One of no document comes first in the list.
        const [{ condition }] = await request('GET', entityOf('Core.Rule').urls.admin);
        // The condition is borrowed from the first rule there is, so the site must be seeded with
        // at least one.
        await request('POST', entityOf('Core.Logic').urls.admin, { name: 'A logic', _rules: [{ condition, operator: '1' }] });
      }
      const page = await portal(admin, '/admin');
      // Goes by the link instead of the address, which also proves that the start page leads to
      // this kind.
      await page.locator(`a[href="${addressOf(entity)}"]`).click();

      // Kinds that cannot be created by form are made through the API, so that the steps below
      // have a record either way.
      const id = only.includes('create') ? await create(page, entity) : (await make(entity)).id;
      if (only.includes('edit')) {
        await (await find(page, entity, id)).locator('.veska-edit-button').click();
        const changed = await change(page, entity, id);
        // The whole record is searched as text because change does not tell which field it typed
        // into. Without a plain text field changed is undefined, and the step proves just that
        // saving works.
        if (changed) expect(JSON.stringify(await request('GET', `${entity.urls.admin}/${id}`))).toContain(changed);
      }
      if (only.includes('delete')) {
        // With list set to false the delete button is taken from the form on screen instead of
        // from a row.
        await remove(page, entity, list === false ? page.locator('form') : await find(page, entity, id));
        // Asks the server itself, since a message on screen would not prove that the record is
        // gone.
        await expect(request('GET', `${entity.urls.admin}/${id}`)).rejects.toThrow('404');
      }
    });
  }
});

/**
 * Serves twice: inside the data URL of the Core.Image sample, and as the file that fill uploads.
 */
const dot = 'R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';

/** The kinds that an administrator does not make by hand, and those that others need one of. */
const given: { [entity: string]: object } = {
  'Core.Layout': { name: 'Plain' },
  'Core.Email': { name: 'Reminder' },
  'Core.QuestionOption': { option: 'Twin' },
  'Core.Task': { plugin: 'Core', entity: 'Member', method: 'count' },
  'Core.File': { name: 'rules.txt', type: 'text/plain', data: 'data:text/plain;base64,UXVpZXQ=' },
  'Core.Image': { name: 'dot.gif', type: 'image/gif', data: `data:image/gif;base64,${dot}` },
};

/**
 * Fills in what the form demands and little more, then answers the id from the server's reply,
 * which the later steps use to find the record.
 */
async function create(page: Page, entity: Entity): Promise<number> {
  // Without a list the create form is expected to be open already, so there is no button to press.
  if (entity.admin && entity.admin.list === false) await expect(page.getByRole('heading', { level: 1 })).toContainText('Create');
  else await button(page, `Create ${entity.label}`).click();
  await expect(button(page, `Save ${entity.entityName}`)).toBeVisible();
  // The loops below use all(), which takes what is there at that moment and does not wait, so no
  // placeholder may be left.
  await expect(page.locator('.coming-control')).toHaveCount(0);

  // Besides the fields marked as required this picks passwords, image uploads and the field the
  // entity is displayed by.
  const wanted = `.is-required, [type=password], [accept^=image], [name="${entity.display}"]`;
  // Inline tables are left out here because their rows follow a different rule, in the next loop.
  for (const control of await page.locator('form [data-control]:not(.inline-table, .inline-table *)').all())
    if (await control.locator(wanted).count()) await fill(control, entity);
  // Applies where the table's own label is marked as required; then just the required controls
  // inside it are filled.
  for (const control of await page.locator('.inline-table:has(> label .is-required) [data-control]:has(.is-required)').all())
    await fill(control, entity);
  return (await save(page, entity, 'POST')).id;
}

/**
 * Picks the way to fill by the kind of control first, and falls through to a typed sample for
 * whatever takes text.
 */
async function fill(control: Locator, entity: Entity) {
  const input = control.locator('input, select, textarea').first();
  // A control whose input has no name gets the empty string here, so field may be undefined and is
  // read with ?. below.
  const [kind, name] = [await control.getAttribute('data-control'), (await input.getAttribute('name')) ?? ''];
  const field = entity.fields[name];
  if (kind === 'CheckBox') return;
  if (kind === 'ComboBox') {
    await input.focus(); // A long list is filled when somebody reaches for it.
    // Index 1 is the second option, so a list with a single option would make this wait until it
    // times out. The void drops the selected values that Playwright returns.
    return void (await input.selectOption({ index: 1 }));
  }
  if (kind === 'ImageSingleField')
    return input.setInputFiles({ name: 'dot.gif', mimeType: 'image/gif', buffer: Buffer.from(dot, 'base64') });
  if (kind === 'PepperBox') {
    // Marking an option is not enough for this control: the button has to be pressed to take it
    // over.
    await control.locator('select').first().selectOption({ index: 0 });
    return button(control, 'Add the marked options').click();
  }
  // The first sample that fits wins, so the order counts: a password field gets the seed password
  // whatever its name is. A datetime field named end gets 20:00 and others 18:00, which keeps an
  // end after its start. The last entry fits anything, so find cannot come back empty.
  const samples: [unknown, string][] = [
    [(await input.getAttribute('type')) === 'password', seedPassword],
    [/email/.test(name) || field?.pattern === 'email', `${unique()}@example.org`],
    [field?.pattern === 'url' || field?.pattern === 'link', 'https://example.org/'],
    [(await input.getAttribute('inputmode')) === 'decimal', '1'],
    [(await input.getAttribute('type')) === 'time', '09:30'],
    [field?.kind === 'date', '01-02-2040'],
    [field?.kind === 'datetime' || name === 'date', name === 'end' ? '01-02-2040 20:00' : '01-02-2040 18:00'],
    [true, unique()],
  ];
  await input.fill(samples.find(([fits]) => fits)![1]);
}

/**
 * Presses Save and answers the JSON of the server's reply; method is POST for a new record and PUT
 * for an existing one.
 */
async function save(page: Page, entity: Entity, method: string) {
  // The wait starts before the click, because a quick answer would otherwise be gone before
  // anybody listens. Matching by includes lets it fit an address with an id behind it too.
  const answered = page.waitForResponse(response => response.request().method() === method && response.url().includes(entity.urls.admin));
  await button(page, `Save ${entity.entityName}`).click();
  await message(page, `The ${entity.label.toLowerCase()} has been saved.`);
  return (await answered).json();
}

/** Brings the record's row on screen: by the search where that has a text to go by, and by turning pages. */
async function find(page: Page, entity: Entity, id: number) {
  // No admin definition counts as having a list; just an explicit false does not.
  const hasList = !entity.admin || entity.admin.list !== false;
  await page.goto(addressOf(entity));
  // A kind without a list opens elsewhere first, and a link named by its plural leads on to the
  // rows.
  if (!hasList) await page.getByRole('link', { name: pluralOf(entity) }).click();
  // Allows for both headings: for Regions it takes 'Regions' and 'Search Regions', but nothing
  // longer.
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(new RegExp(`^(Search )?${pluralOf(entity)}$`));
  const row = page.locator(`tr[data-id="${id}"]`);
  // Asks with the page's own session. The expand brings the member along as _member_id, which
  // search needs for its Member_ fields.
  const record = await (await page.request.get(`${entity.urls.admin}/${id}?expand=member_id`)).json();
  if (await button(page, 'Search').count()) await search(page, entity, record);
  // count() below does not wait, so the rows have to be loaded before it is asked.
  await expect(page.locator('[aria-busy=false] tbody')).toBeVisible();
  if (!(await row.count())) await turnTo(page, row);
  await expect(row).toBeVisible();
  return row;
}

/**
 * Fills each search field for which the record has a value, which narrows the list as far as it
 * can be narrowed.
 */
async function search(page: Page, entity: Entity, record: { [key: string]: any }) {
  await button(page, 'Search').click();
  await expect(button(page, 'Go')).toBeVisible();
  await expect(page.locator('.coming-control')).toHaveCount(0);
  for (const input of await page.locator('form :is([data-control=TextField] input, select)').all()) {
    const name = (await input.getAttribute('name'))!;
    // Turns a field name into a place in the record: Member_lastname reads
    // record._member_id.lastname, while CorePage_slug with the prefix CorePage reads record.slug.
    const value = name.startsWith('Member_')
      ? record._member_id?.[name.slice('Member_'.length)]
      : record[name.replace(`${entity.prefix}_`, '')];
    // Skips null, 0 and empty text as well as fields that the record does not have.
    if (!value) continue;
    // Reaching for a list fills it, as in fill, so this has to come before the choice.
    await input.focus();
    if (await input.evaluate(element => element.tagName === 'SELECT')) await input.selectOption(String(value));
    else await input.fill(String(value));
  }
  await button(page, 'Go').click();
}

/**
 * Expects to start on page 1. A row on page 3 takes two rounds: next is 2, then 3, and then the
 * count ends the loop.
 */
async function turnTo(page: Page, row: Locator) {
  for (let next = 2; !(await row.count()); next++) {
    await page.locator('.pagination').getByRole('button', { name: /^Next/ }).click();
    // Without waiting for the new page number, and then for its rows, the count would look at the
    // old page and turn too far.
    await expect(page.locator('.pagination [aria-current=page]')).toHaveText(String(next));
    await expect(page.locator('[aria-busy=false] tbody')).toBeVisible();
  }
}

/** Answers the text that was typed, where the form has a plain text field of the record's own. */
async function change(page: Page, entity: Entity, id: number) {
  // Waits until the form holds this record, so that what is typed is not overwritten by its
  // loading.
  await expect(page.locator('input[name=id]')).toHaveValue(String(id));
  // Leaves out secrets and fields with a pattern or rules, because arbitrary text from unique
  // could be refused there.
  const plain = Object.entries(entity.fields).filter(
    ([, { kind, secret, pattern, rules }]) => kind === 'text' && !secret && !pattern && !rules,
  );
  // An empty selector would be an error, so with no plain field it becomes 'none', which matches
  // no element. Several fields are joined by commas, and first() then takes the one that stands
  // first on the page.
  const inputs = page.locator(plain.map(([key]) => `form input[name="${key}"]:not([type=hidden], .inline-table *)`).join() || 'none');
  const typed = (await inputs.count()) ? unique() : undefined;
  if (typed) await inputs.first().fill(typed);
  await save(page, entity, 'PUT');
  return typed;
}

/**
 * place is the row or the form that holds the delete button; the dialogs are looked for on the
 * whole page.
 */
async function remove(page: Page, entity: Entity, place: Locator) {
  await place.locator('.veska-delete-button').click();
  await button(page.getByRole('dialog'), 'Yes').click();
  // For these kinds a second dialog about the login credentials follows and has to be confirmed
  // too, or the deletion would not go ahead.
  if (entity.isMemberBacked) {
    await expect(page.getByRole('dialog')).toContainText('login credentials');
    await button(page.getByRole('dialog'), 'Yes').click();
  }
  await message(page, `The ${entity.label.toLowerCase()} has been deleted.`);
}

test('no two rows of a list read alike, nor two records to choose from', async () => {
  const site = await Site.start(); // What other journeys have made may be as alike as it likes.
  const request = await site.as(admin);
  const alike: string[] = [];
  for (const entity of allEntities().filter(isAdministered)) {
    const columns = columnsOf(entity);
    // Names and columns may read from related records, so these must be asked for along with the
    // rows.
    const expand = [...namingExpandOf(entity), ...columns.flatMap(column => column.expand ?? [])];
    const rows: object[] = await request('GET', entity.urls.admin + searchOf(entity, { expand }));
    const records = rows.map(row => blank.record(entity).set(row, { fromServer: true }));
    const names = namesOf(records, entity);
    // A record whose name carries a mark is reported just like a repeated line.
    const numbered = records.filter(record => names.get(record)!.mark).map(record => names.get(record)!.name);
    const lines = records.map(record => columns.map(({ text }) => text(record)).join(' | '));
    // Keeps each repeat but not the first occurrence: of the lines x, y, x the third has indexOf 0
    // at position 2, so x is reported once.
    for (const text of [...numbered, ...lines.filter((line, at) => lines.indexOf(line) !== at)]) alike.push(`${entity.name}: ${text}`);
  }
  // Stops before the expectation, so that finding doubles does not leave this site running.
  await site.stop();
  // Comparing the collected texts names the doubles of every kind in one failure.
  expect(alike).toEqual([]);
});

test('a record without a name has one in its list, and a portfolio only stays without one that never had it', async ({ portal, site }) => {
  const request = await site.as(admin);
  // An empty body through the API gives both records no name, which the form would refuse for a
  // portfolio.
  const [details, nameless] = await Promise.all(
    ['universitycontactdetails', 'portfolio'].map(kind => request('POST', `/admin/corvanta/corvanta${kind}/api`, {})),
  );
  const page = await portal(admin, '/admin/corvanta_university_contact_details');
  // The label and the id stand in for the name: id 7 reads 'University Contact Details 7'.
  await expect(page.getByRole('cell', { name: `University Contact Details ${details.id}`, exact: true })).toBeVisible();

  for (const kind of ['Region', 'Portfolio']) {
    await page.goto(`/admin/corvanta_${kind.toLowerCase()}#create`);
    await button(page, `Save ${kind}`).click();
    // An array asks for exactly this one error, in whichever of the two places it is shown.
    await expect(page.locator('small.error, .form-errors')).toHaveText(['Name is required']);
  }
  // The record that never had a name may be saved again without one, unlike the new one above.
  await page.goto(`/admin/corvanta_portfolio#edit/${nameless.id}`);
  await expect(page.locator('input[name=id]')).toHaveValue(String(nameless.id));
  await button(page, 'Save Portfolio').click();
  await message(page, 'The portfolio has been saved.');
});

test('what the site stands on is not lost by a press: an address, the settings, the app, the scheme and the run of a step', async ({
  portal,
  site,
}) => {
  const request = await site.as(admin);
  const page = await portal(admin, '/admin/core_page#create');
  await button(page, 'Save Page').click();
  // Both errors have to come from the one press, in this order.
  await expect(page.locator('small.error')).toHaveText(['Name is required', 'Slug is required']);
  await page.locator('#CorePageName').fill('Other');
  await page.locator('#CorePageSlug').fill('contact');
  await button(page, 'Save Page').click();
  await expect(page.locator('small.error')).toHaveText('Contact has this address already.');

  const settings: object[] = await request('GET', '/admin/core/coresetting/api');
  await page.goto('/admin/core_setting');
  // Waits for the rows as well, so that counting the delete buttons next does not pass on an empty
  // page.
  await expect(page.getByRole('button', { name: /^Edit / })).toHaveCount(settings.length);
  // Applies while there is a single setting; with more of them nothing is claimed about deleting.
  if (settings.length === 1) await expect(page.getByRole('button', { name: /^Delete/ })).toHaveCount(0);

  // With 0 in place of an id, the record is picked by the query, here by its name.
  const { id } = await request('GET', '/admin/core/coreplugin/api/0?CorePlugin_name=Core');
  await page.goto(`/admin/core_plugin#edit/${id}`);
  await page.locator('#CorePluginModelVersion').fill('15');
  await button(page, 'Save Plugin').click();
  // The save is refused in the form, so the plugin keeps its version and the sessions of the other
  // tests go on.
  await expect(page.locator('small.error')).toContainText('everybody would be logged out');

  const [step] = await request('GET', '/admin/core/coreworkflowstepscheme/api');
  await page.goto(`/admin/core_workflow_step_scheme#edit/${step.id}`);
  await expect(page.locator('[name=workflow_scheme_id]')).toBeDisabled();
  await page.goto('/admin/core_workflow_step_instance#edit/1');
  // Seeing another field first proves that the form is there; otherwise the count of 0 below would
  // pass on a blank page.
  await expect(page.getByLabel('Is Current')).toBeVisible();
  await expect(page.locator('[name=workflow_instance_id]')).toHaveCount(0);
});

test('a redirect that an administrator makes for a group applies at the login', async ({ portal, site }) => {
  const request = await site.as(admin);
  const name = unique(); // Other journeys rely on where the people of the usual groups land.
  const { id } = await request('POST', '/admin/core/coregroup/api', { name, setting_id: 1 });
  const page = await portal(admin, '/admin/core_redirect#create');
  await page.getByLabel('Redirect').selectOption({ label: 'Contact' });
  await page.getByLabel('Group').selectOption({ label: name });
  await button(page, 'Save Redirect').click();
  await message(page, 'The redirect has been saved.');
  await expect(page.getByRole('row', { name })).toContainText('Contact');
  // Answers the first redirect of a tile that is for everybody or for this group. One for the
  // group that stands behind one for everybody is not reached, so the result tells whether the
  // order is right. Position 0 is the oldest tile and -1 the newest.
  const firstThatFits = async (position = 0) => {
    const tiles = await request('GET', '/admin/core/corelogintile/api?expand=redirects&sort=id');
    return tiles.at(position)._redirects.find(({ group }: { group: number }) => !group || group === id);
  };
  // Polled, so that an order which is stored a moment after the message still counts.
  await expect.poll(() => firstThatFits()).toMatchObject({ group: id });

  // One that was for everybody stands last until it gets a group.
  const { id: own } = await firstThatFits();
  const [tile] = await request('GET', '/admin/core/corelogintile/api?expand=redirects');
  const others = tile._redirects.filter((row: { id: number }) => row.id !== own);
  // Puts the redirect at the end of the list with group 0, which stands for everybody.
  await request('PUT', `/admin/core/corelogintile/api/${tile.id}`, { _redirects: [...others, { id: own, group: 0 }] });
  // Settles the starting point: the group now meets a redirect for everybody, so the check after
  // the edit cannot pass on what was there before.
  expect(await firstThatFits()).toMatchObject({ group: 0 });
  await page.goto(`/admin/core_redirect#edit/${own}`);
  await page.getByLabel('Group').selectOption({ label: name });
  await button(page, 'Save Redirect').click();
  await expect.poll(() => firstThatFits()).toMatchObject({ group: id });

  // The form of a placed login tile adds to the end of its own list.
  const slug = await makePage(site, { LoginTile: { _redirects: [{ group: 0 }] } });
  // The page is known by its slug alone, so 0 stands in for the id once more.
  const { id: pageId } = await request('GET', `/admin/core/corepage/api/0?CorePage_slug=${slug}`);
  await page.goto(`/admin/pages/page/${pageId}`);
  await page.locator('.placed-tile').getByRole('button', { name: 'Edit' }).click();
  await page.locator('.veska-table-create').getByLabel('Group').selectOption({ label: name });
  await button(page, 'Save LoginTile').click();
  // The tile began with a redirect for everybody. Had the new one stayed behind it, this would
  // answer group 0.
  await expect.poll(() => firstThatFits(-1)).toMatchObject({ group: id });
});

test('under a long list the pages can be turned without scrolling', async ({ portal }) => {
  const page = await portal(admin, '/admin/corvanta_student');
  // Passes as soon as part of the navigation is in view, and nothing here scrolls.
  await expect(page.getByRole('navigation', { name: 'Pages' })).toBeInViewport();
});

test('sorting goes up, down and away; ticked rows are deleted together, also after a colleague has deleted one of them', async ({
  portal,
  site,
}) => {
  const request = await site.as(admin);
  const mark = unique();
  const api = '/admin/corvanta/corvantaregion/api';
  // The tags in the name have to appear as typed: inOrder compares the visible text, so a name
  // rendered as HTML would fail.
  const make = (letter: string) => request('POST', api, { name: `${mark} <b>${letter}</b>` });
  // Made in the order b, d, c, a, which is neither up nor down the alphabet, so a list in order of
  // making would not pass for a sorted one.
  for (const letter of 'bdc') await make(letter);
  const first = await make('a');
  const page = await portal(admin, '/admin/corvanta_region#search');
  await page.getByLabel('Name').fill(mark);
  await page.keyboard.press('Enter');

  const names = page.locator('tbody td:first-child');
  const inOrder = (letters: string) => expect(names).toHaveText([...letters].map(letter => `${mark} <b>${letter}</b>`));
  // Three presses of the same heading. The last takes the sorting away, and the list falls back to
  // its usual order, which is by name as well.
  for (const [order, letters] of [
    ['ascending', 'abcd'],
    ['descending', 'dcba'],
    ['none', 'abcd'],
  ]) {
    await button(page, 'Name').click();
    await expect(page.locator('th').first()).toHaveAttribute('aria-sort', order!);
    await inOrder(letters!);
  }

  // Nothing is ticked yet, so this press must ask for a choice instead of a confirmation.
  await button(page, 'Delete Region(s)').click();
  await expect(page.getByRole('dialog')).toContainText('Please select at least one Region');
  await button(page.getByRole('dialog'), 'OK').click();
  await page.getByLabel('Select All').check();
  // Row 1 counted from 0 is b, which leaves a, c and d ticked. Then a is deleted behind the page's
  // back.
  await page.locator('tbody input').nth(1).uncheck();
  await request('DELETE', `${api}/${first.id}`);
  await button(page, 'Delete Region(s)').click();
  await button(page.getByRole('dialog'), 'Yes').click();
  await message(page, 'This region is not there. It may have been deleted.');
  // The failed attempt drops a from the list but deletes nothing else.
  await inOrder('bcd');
  // The ticks on c and d have outlasted the failure, so a second press deletes those two without
  // choosing anew.
  await button(page, 'Delete Region(s)').click();
  await button(page.getByRole('dialog'), 'Yes').click();
  await message(page, 'Region/s deleted');
  await inOrder('b');
});

test('rows typed into a form are saved with it even without Add; an incomplete one says so, and an emptied one is none', async ({
  portal,
  site,
}) => {
  const page = await portal(admin, '/admin/corvanta_polygon#create');
  const fresh = page.locator('.veska-table-create');
  // Locators are looked up anew at each use, so this is whichever row stands first at that time.
  const kept = page.locator('.veska-table-list .inline-row').first();
  await page.locator('#CorvantaPolygonName').fill('Courtyard');
  for (const latitude of ['-33.1', '-33.2', '-33.3']) {
    await fresh.getByLabel('Longitude').fill('151');
    await fresh.getByLabel('Latitude').fill(latitude);
    // Leaves the third point typed but not added, which is the case under test.
    if (latitude === '-33.3') break;
    await button(fresh, 'Add').click();
    // Waits until the row has been emptied, or the next round's values could be cleared along with
    // the old ones.
    await expect(fresh.getByLabel('Latitude')).toHaveValue('');
  }
  // Removes -33.1, so that the first kept row is now -33.2.
  await kept.getByRole('button', { name: 'Delete' }).click();
  // An emptied latitude has to be reported and focused both in the unadded row and in a kept one;
  // the value is then put back for the next round.
  for (const [row, latitude] of [
    [fresh, '-33.3'],
    [kept, '-33.2'],
  ] as const) {
    await row.getByLabel('Latitude').clear();
    await button(page, 'Save Polygon').click();
    await expect(row.locator('small.error')).toHaveText('Latitude is required');
    await expect(row.getByLabel('Latitude')).toBeFocused();
    await row.getByLabel('Latitude').fill(latitude);
  }
  // By now the row with -33.3 has been taken into the list and the fresh one is empty again, so a
  // longitude alone makes it incomplete.
  await fresh.getByLabel('Longitude').fill('152');
  await button(page, 'Save Polygon').click();
  await expect(fresh.locator('small.error')).toHaveText('Latitude is required');
  // Once emptied, the row counts as none and no longer holds up the save.
  await fresh.getByLabel('Longitude').clear();
  await button(page, 'Save Polygon').click();
  // A new record gets its id with the save, and the address then ends in it; the request below
  // reads it from there.
  await page.waitForURL(/#edit\//);

  const saved = await (
    await site.as(admin)
  )('GET', `/admin/corvanta/corvantapolygon/api/${page.url().split('/').at(-1)}?expand=coordinates`);
  // Both remaining points are there in their order, the one that was never added included.
  expect(saved._coordinates.map(({ latitude }: { latitude: number }) => latitude)).toEqual([-33.2, -33.3]);

  await page.goto('/admin/corvanta_team#create');
  await page.locator('#CorvantaTeamName').fill('Night desk');
  await fresh.first().getByLabel('First name').fill('Robin');
  // Typing and clearing leaves an empty row, which must not keep the team from being saved.
  await fresh.first().getByLabel('First name').clear();
  await button(page, 'Save Team').click();
  await expect(page.getByRole('row', { name: 'Night desk' })).toBeVisible();
});

test('the server is asked for all relations that a kind is searched by, and told that those of a new record are empty', async ({
  portal,
}) => {
  const page = await portal(admin, '/admin');
  // Listens before going there, because the request is sent while the page loads.
  const asked = page.waitForRequest(request => request.url().includes('corvantaregion/api?'));
  await page.goto('/admin/corvanta_region');
  expect(new URL((await asked).url()).searchParams.get('expand')).toBe('|has_portfolios|universitys');

  // Cuts off each POST, so nothing is created, while its body can still be read from the request.
  await page.route('**/api', route => (route.request().method() === 'POST' ? route.abort() : route.continue()));
  const sentBy = async (name: string) => {
    const sent = page.waitForRequest(request => request.method() === 'POST');
    await button(page, name).click();
    return (await sent).postDataJSON();
  };
  await page.goto('/admin/core_group#create');
  await page.getByLabel('Setting').selectOption({ index: 1 });
  // An empty list has to be sent outright instead of being left out.
  expect(await sentBy('Save Group')).toMatchObject({ users: [] });
  await page.goto('/admin/core_page#create');
  await page.locator('#CorePageName').fill('Other');
  await page.locator('#CorePageSlug').fill(unique());
  expect(await sentBy('Save Page')).toMatchObject({ childs: [], supermenu_links: [] });
});

test('a screen asks for its record, and for the lists that it lets choose from', async ({ portal }) => {
  const page = await portal(admin, '/admin');
  // A set drops repeats and keeps the order of asking, which the comparison below relies on.
  const asked = new Set<string>();
  page.on('request', request => {
    const { pathname, searchParams } = new URL(request.url());
    // From /admin/core/coretiletype/api/1 this keeps tiletype/api/1; a request that does not fit
    // gives undefined and is passed over. The expand follows after a space if there is one.
    const [, path] = pathname.match(/core\/core(\w+\/api.*)/) ?? [];
    if (path) asked.add([path, searchParams.get('expand')].filter(Boolean).join(' '));
  });
  for (const [address, requests] of [
    ['core_submission_data#edit/1', ['submissiondata/api/1']],
    ['core_submission#search', ['contentarea/api', 'submissiondata/api submission']],
    ['core_tile_type#edit/1', ['tiletype/api/1 tiles|plugin', 'plugin/api', 'tile/api tile_type|content_area']],
  ] as const) {
    // Forgets the requests of the screen before, which would otherwise count against this one.
    asked.clear();
    await page.goto(`/admin/${address}`);
    await expect(page.locator('.admin-screen form')).toBeVisible();
    // Compares the whole list, so a needless request fails just as one too few does. The address
    // serves as the message of a failure.
    await expect.poll(() => [...asked], address).toEqual(requests);
  }
});

test('a member is promoted to an administrator without a new password', async ({ portal, site }) => {
  const request = await site.as(admin);
  const email = `${unique()}@example.org`;
  const member = await request('POST', '/admin/core/coremember/api', { firstname: 'Pia', lastname: 'Promoted', email });
  const page = await portal(admin, '/admin/corvanta_administator#promote');
  await button(page, 'Save Administator').click();
  await expect(page.locator('small.error, .form-errors')).toHaveText(['Please add a member']);

  // Focus comes first because the list of members is filled when it is reached for.
  await page.getByRole('combobox').focus();
  await page.getByRole('combobox').selectOption(String(member.id));
  // Renames the member after the list was loaded, so the row can show 'Married' just if the name
  // is taken from the server afresh.
  await request('PUT', `/admin/core/coremember/api/${member.id}`, { lastname: 'Married' });
  await button(page, 'Save Administator').click();
  await expect(page.getByRole('row', { name: 'Pia Married' }).filter({ hasText: email })).toBeVisible();
});

test('a save keeps what others changed while the form stood open', async ({ portal, site }) => {
  const request = await site.as(admin);
  const root = '/admin/corvanta/corvantastudent/api';
  const _member_id = { firstname: 'Ola', lastname: 'Open', email: `${unique()}@example.org` };
  // A member_id of 0 together with _member_id creates the member along with the student.
  const resident = await request('POST', root, {
    member_id: 0,
    _member_id,
    password: seedPassword,
    confirm_password: seedPassword,
    property_id: 1,
  });
  const page = await portal(admin, `/admin/corvanta_student#edit/${resident.id}`);
  await page.locator('#CorvantaStudentRoomNumber').fill('7b');
  await page.getByLabel('Last name').fill('Closed');

  // Both changes come after the form was loaded. The second is to the same member whose last name
  // has been typed, so the save has to spare single fields and not just whole records.
  await request('PUT', `${root}/${resident.id}`, { status: 'Welfare Alert' });
  await request('PUT', `/admin/core/coremember/api/${resident.member_id}`, { active: 0 });
  await save(page, entityOf('Corvanta.Student'), 'PUT');
  expect(await request('GET', `${root}/${resident.id}?expand=member_id`)).toMatchObject({
    room_number: '7b',
    status: 'Welfare Alert',
    _member_id: { lastname: 'Closed', active: 0 },
  });
});

test('whoever goes back while a record is being saved finds it in the list', async ({ portal }) => {
  const page = await portal(admin, '/admin/corvanta_region');
  const count = page.locator('.admin-heading .quiet');
  // Waits for the text before reading it; parseInt then takes the number in front, such as 12 from
  // '12 in all'.
  await expect(count).toHaveText(/in all/);
  const before = parseInt(await count.innerText());
  await button(page, 'Create Region').click();
  await page.locator('#CorvantaRegionName').fill(unique());
  // Not awaited yet, since the request comes with the click below.
  const held = holdRequest(page, '**/corvantaregion/api');
  await button(page, 'Save Region').click();
  // Within this test save is the held request and hides the helper of that name.
  const save = await held;
  await page.goBack();
  // The answer arrives when the list is already on screen, which therefore has to take in the new
  // record by itself.
  await save.continue();
  await message(page, 'The region has been saved.');
  await expect(count).toHaveText(`${before + 1} in all`);
});

test('whoever opens another record while one is being deleted stays there', async ({ portal, site }) => {
  const request = await site.as(admin);
  const mark = unique();
  for (const letter of 'abc') await request('POST', '/admin/corvanta/corvantaregion/api', { name: `${mark} ${letter}` });
  const page = await portal(admin, '/admin/corvanta_region#search');
  await page.getByLabel('Name').fill(mark);
  await page.keyboard.press('Enter');
  // Goes through both ways to delete: the button of a single row, and the one for ticked rows.
  for (const [letter, command] of [
    ['a', `Delete ${mark} a`],
    ['b', 'Delete Region(s)'],
  ]) {
    await page.getByLabel(`Select ${mark} ${letter}`).check();
    // Resolves with the DELETE and lets other requests pass. Playwright asks the newest handler
    // first, so in the second round the request reaches the new promise and not the one already
    // used up.
    const held = new Promise<Route>(
      hold => void page.route(/corvantaregion\/api/, route => (route.request().method() === 'DELETE' ? hold(route) : route.fallback())),
    );
    await button(page, command!).click();
    await button(page.getByRole('dialog'), 'Yes').click();
    const deletion = await held;
    await button(page, `Edit ${mark} c`).click();
    // The form of c has to be open before the deletion goes on, or there would be nothing to be
    // thrown out of.
    await expect(page.locator('#CorvantaRegionName')).toHaveValue(`${mark} c`);
    await deletion.continue();
    // Leaves off the first letter because the wording differs between the two ways to delete.
    await message(page, 'eleted');
    await expect(page.locator('#CorvantaRegionName')).toHaveValue(`${mark} c`);
    // Returns to the list, where the next round ticks its row.
    await button(page, 'Cancel').click();
  }
});

test('who goes on typing after a save keeps that, while the saved record is asked for anew', async ({ portal, site }) => {
  const request = await site.as(admin);
  const address = '/admin/core/corelayout/api';
  const { id } = await request('POST', address, { name: unique() });
  const page = await portal(admin, `/admin/core_layout#edit/${id}`);
  const [description, filename] = [page.locator('#CoreLayoutDescription'), page.locator('#CoreLayoutFilename')];
  await description.fill('First');
  // A placeholder until the route below puts in the function that lets the held request go.
  let answer = () => {};
  // The form is filled by now, so the one request held here is the reload that follows the save.
  await page.route(`**${address}/${id}?expand=pages*`, route => void (answer = () => void route.continue()), { times: 1 });
  const asked = page.waitForRequest(`**${address}/${id}?expand=pages*`);
  await button(page, 'Save Layout').click();
  await message(page, 'The layout has been saved.');
  await asked;
  // Typed while the reload is under way, so its answer still has an empty filename and must not
  // replace this.
  await filename.fill('wide.html');
  const answered = page.waitForResponse(`**${address}/${id}?expand=pages*`);
  answer();
  await (await answered).finished();
  await page.evaluate(() => new Promise(requestAnimationFrame)); // The page has taken it in.
  await button(page, 'Save Layout').click();
  // Both values have to arrive: the one saved first and the one typed during the reload.
  await expect.poll(() => request('GET', `${address}/${id}`)).toMatchObject({ description: 'First', filename: 'wide.html' });
});

test('what goes wrong is said, and nothing typed is lost', async ({ portal, site }) => {
  const request = await site.as(admin);
  const { id } = await request('POST', '/admin/corvanta/corvantauniversity/api', { name: unique() });
  const page = await portal(admin, '/admin');
  // Fails just the first loading of the regions, so that 'Try again' gets a real answer.
  await page.route('**/corvantaregion/api', route => route.abort(), { times: 1 });
  await page.goto(`/admin/corvanta_university#edit/${id}`);
  await expect(page.getByRole('alert')).toContainText('The regions to choose from could not be loaded.');
  await button(page, 'Try again').click();
  await expect(page.locator('.admin-notice')).toHaveCount(0);

  const name = page.locator('#CorvantaUniversityName');
  await name.fill('Kept');
  // The errors are keyed by field, which puts the text beside the name; message goes into the
  // general notice.
  const refusal = { status: 422, json: { message: 'Not like this', errors: { name: ['This name is taken'] } } };
  // Reading the record still reaches the server; just the saving gets the made-up answer.
  await page.route(`**/corvantauniversity/api/${id}`, route =>
    route.request().method() === 'PUT' ? route.fulfill(refusal) : route.continue(),
  );
  await button(page, 'Save University').click();
  await message(page, 'Not like this');
  await expect(page.locator('small.error')).toHaveText('This name is taken');

  await request('DELETE', `/admin/corvanta/corvantauniversity/api/${id}`);
  // The route above still refuses a PUT with 'Not like this', so the word deleted has to come from
  // something other than that answer.
  await button(page, 'Save University').click();
  await message(page, 'deleted');
  await expect(name).toHaveValue('Kept');

  // After a reload there is no form to keep, so the notice stands alone and offers the way back to
  // the list.
  await page.reload();
  await expect(page.getByRole('alert')).toContainText('deleted');
  await button(page, 'Back').click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Universities');
});

test('nobody but an administrator gets in', async ({ portal }) => {
  const page = await portal('resident@example.com', '/admin/core_user');
  await expect(page.getByText('This is for administrators only.')).toBeVisible();
  // Asks the server with the resident's session, because a hidden screen alone would not keep the
  // data from them.
  expect((await page.request.get('/admin/users/api')).status()).toBe(403);
});

// The group has no title and serves to limit the phone settings to the test inside it.
test.describe(() => {
  test.use(phone);

  test('a list fits a phone', async ({ portal }) => {
    const page = await portal(admin, '/admin/core_member');
    // Ratio 1 asks for the whole button, so a row that runs off the side of the screen fails.
    await expect(page.locator('.veska-delete-button').first()).toBeInViewport({ ratio: 1 });
    await page.getByRole('button', { name: /^Edit/ }).first().click();
    await expect(page.getByLabel('First name')).toBeVisible();
    await page.goto('/admin/core_workflow_instance');
    // The cell is found by the label it carries itself, with no need for a column heading.
    await expect(page.locator('[data-label="Current step: "]').first()).toBeVisible();
  });
});
