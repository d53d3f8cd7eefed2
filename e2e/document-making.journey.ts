/*
 * Plays an administrator who builds documents out of slides, questions and logics, and residents
 * who fill them in, in a real browser. The longer helpers end on an expectation, so that the next
 * step starts from a settled page; the short ones just click or look. The tests act through the
 * page and take a second way in, the request function of site.as(admin), to prepare records, to
 * change them behind the page's back and to clean up. Steps build on what earlier ones left, so
 * their order within a test matters.
 */
import { readFile } from 'node:fs/promises';
import type { Locator, Page } from '@playwright/test';
import { newRoomChange, submissions } from './documents';
import { expect, phone, seedPassword, test } from './fixtures';

const admin = 'admin@example.com';
/**
 * The exact match keeps Add apart from Add slide, and Save apart from Save Logic, so the whole
 * accessible name has to be given.
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
const link = (within: Page | Locator, name: string) => within.getByRole('link', { name, exact: true });
/** The commands of rows are named with their record. */
const command = (within: Page | Locator, text: string) => within.locator('.veska-admin-commands').getByText(text, { exact: true });
const message = (page: Page, text: string) => expect(page.locator('.veska-message')).toContainText(text);
const heading = (page: Page, text: string) => expect(page.getByRole('heading', { level: 1 })).toHaveText(text);
/**
 * Returns after the click without waiting for the outcome, so the caller has to expect something
 * that shows it.
 */
const yes = (page: Page) => button(page.getByRole('dialog'), 'Yes').click();

/**
 * The change gets a locator, which is looked up anew at each use. It fills the dialog in but need
 * not submit it, as that follows here. A dialog that stays open, say because a field was refused,
 * fails the test.
 */
async function settings(page: Page, opener: Locator, change: (box: Locator) => Promise<unknown>) {
  const box = page.getByRole('dialog');
  await opener.click();
  await change(box);
  await box.locator('.veska-submit-button').click();
  // Without this wait the next step could click while the dialog still covers the page, or take
  // this dialog for its own.
  await expect(box).toHaveCount(0);
}

/**
 * Makes a slide with a single question on it. It counts on the builder opening the new slide by
 * itself, since the buttons used next act on the slide in view. Kinds without choices leave the
 * options empty, and the loop does nothing.
 */
async function addSlide(page: Page, name: string, kind: string, question: string, options: string[] = []) {
  await button(page, 'Add slide').click();
  await heading(page, 'New slide');
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused();
  await settings(page, button(page, 'Edit slide'), box => box.locator('#CoreSlideBuilderTileName').fill(name));
  await heading(page, name);
  await button(page, 'Add tile').first().click();
  await button(page.getByRole('dialog'), `${kind} Question`).click();
  await settings(page, page.locator('.placed-tile').getByRole('button', { name: 'Edit' }), async box => {
    await box.locator('[name=name]').fill(question);
    for (const option of options) {
      await box.locator('.veska-table-create [name=option]').fill(option);
      await button(box, 'Add').click();
      // The emptied field shows that the row was taken over. Filling in the next option before
      // that could have it wiped together with the old one.
      await expect(box.locator('.veska-table-create [name=option]')).toHaveValue('');
    }
  });
  await expect(page.locator('.placed-tile')).toContainText(question);
}

/**
 * A part of the text is enough to match, so the name has to fit one slide alone. With a copy in
 * the list both would match, and the click would be refused.
 */
const openSlide = (page: Page, name: string) => page.locator('.slide-list li > :first-child').filter({ hasText: name }).click();

/**
 * Fills in the row for a new rule but does not press Add, so that callers can test both ways. The
 * condition is fixed to the first question of the first slide.
 */
async function typeRule(logic: Locator, name: string, option: string) {
  await logic.locator('[name=name]').fill(name);
  const fresh = logic.locator('.veska-table-create');
  await fresh.getByLabel('Condition').selectOption({ label: 'S1 - Q1) Any damage' });
  await fresh.getByLabel('Operator').selectOption({ label: 'Includes one of the following' });
  await fresh.getByLabel('Value').selectOption({ label: option });
}

/**
 * Starts in the builder. A new version cannot be created while an unpublished one is there, hence
 * disabled before and enabled after.
 */
async function publish(page: Page) {
  await link(page, 'Back').click();
  await expect(button(page, 'Create Document Version')).toBeDisabled();
  await command(page, 'Publish').click();
  await yes(page);
  await expect(button(page, 'Create Document Version')).toBeEnabled();
}

/**
 * The following label belongs to the slide that is expected next, so it is what proves which way
 * the logic led.
 */
async function answer(page: Page, option: string, following: string) {
  await page.getByLabel(option, { exact: true }).check();
  await button(page, 'Next >>').click();
  await expect(page.getByLabel(following)).toBeVisible();
}

async function finish(page: Page, question: string, text: string) {
  await page.getByLabel(question).fill(text);
  await button(page, 'Finish').click();
  await message(page, 'The document has been saved.');
  await expect(button(page, 'Create new Document')).toBeVisible();
}

test('a document is made with both logics, published, answered, followed by a version, and read', async ({ portal, site, browser }) => {
  test.slow();
  const page = await portal(admin, '/admin/examples/documents');
  await link(page, 'Documents').click();
  await button(page, 'Create Document').click();
  await page.locator('#CoreDocumentName').fill('Room check-out');
  await button(page, 'Save Document').click();
  const row = page.getByRole('row').filter({ hasText: 'Room check-out' });
  await command(row, 'View Submissions').click();
  await message(page, 'No Document Versions');
  await command(row, 'Versions').click();
  // The double click must not make two versions: with two, the next locator would match two
  // commands and fail.
  await button(page, 'Create Document Version').dblclick();
  await command(page, 'Edit Questions').click();

  // This slide has to come first, as its question is then listed as S1 - Q1) in the rules. A skip
  // from here to Goodbye passes over the two slides between.
  await addSlide(page, 'The room', 'Radio Button', 'Any damage', ['None', 'Some', 'Much']);
  await addSlide(page, 'Damage', 'Text Area', 'What is damaged');
  await addSlide(page, 'Repair', 'Text Area', 'When may we come');
  await addSlide(page, 'Goodbye', 'Text Field', 'New address');
  await openSlide(page, 'Repair');
  await settings(page, button(page, 'Edit slide'), async box => {
    await box.getByRole('tab', { name: 'Show Logic' }).click();
    await box.locator('#showLogic [name=name]').fill('Only a name');
    // Submitting without a rule has to be refused with both errors and leave the dialog open, so
    // that the rule can still be typed.
    await box.locator('.veska-submit-button').click();
    await expect(box.locator('small.error')).toHaveText(['Please add at least one Rule', 'Please check your Show Logic']);
    // The rule is typed but not added, and has to count all the same when settings submits. The
    // resident shows it later: after the answer Some, Next on Damage leads to New address, past
    // Repair, which wants Much.
    await typeRule(box.locator('#showLogic'), 'Much damage', 'Much');
  });
  await openSlide(page, 'The room');
  await settings(page, button(page, 'Edit slide'), async box => {
    await box.getByRole('tab', { name: 'Skip Logic' }).click();
    await button(box, 'Add Logic').click();
    await typeRule(box.locator('#skipLogic'), 'Nothing to report', 'None');
    await button(box, 'Add').click();
    await expect(button(box, 'Delete S1 - Q1) Any damage, Includes one of the following, None')).toBeVisible();
    await box.getByLabel('Skip to').selectOption({ label: 'Goodbye' });
  });
  await expect(page.locator('.slide-list small')).toHaveText(['Skip Logic', 'Show Logic']);
  await publish(page);

  // The pages of a context share their cookies, so a login in the same one would take the
  // administrator's session away.
  const resident = await (await browser.newContext({ baseURL: site.address })).newPage();
  await resident.request.post('/feature/core/core/login/local', { data: { email: 'resident@example.com', password: seedPassword } });
  const { route } = await newRoomChange(site);
  async function start() {
    // Going to an address that differs in its hash alone does not load the page again. The stop at
    // another path makes the second start a fresh load too.
    await resident.goto('/examples');
    await resident.goto(`/examples/documents#${route}`);
    await resident.getByRole('link', { name: 'Room check-out' }).click();
    await button(resident, 'Create new Document').click();
  }
  await start();
  await answer(resident, 'Some', 'What is damaged');

  // The resident is now in the middle of the first version. The last question gets a new label in
  // a second one, yet the open document has to end with New address, and just the next one with
  // Where to send mail.
  await button(page, 'Create Document Version').click();
  await command(page, 'Edit Questions').click();
  await openSlide(page, 'Goodbye');
  // Listening starts before the dialog is submitted, so a quick save is not missed. It is awaited
  // before publish leaves the builder.
  const ownerSaved = page.waitForRequest(request => request.method() === 'PUT' && request.url().includes('/coredocument/api/'));
  await settings(page, page.locator('.placed-tile').getByRole('button', { name: 'Edit' }), box =>
    box.locator('[name=name]').fill('Where to send mail'),
  );
  await ownerSaved;
  await publish(page);

  await button(resident, 'Next >>').click();
  // An answer with all that an export or a page could take for its own: a leading equals sign, a
  // comma, quotes and a tag.
  await finish(resident, 'New address', '=1+1, "<b>Pier Road</b>"');
  await start();
  await answer(resident, 'None', 'Where to send mail');
  await finish(resident, 'Where to send mail', 'Mill Lane');
  await resident.context().close();

  // Reads the target of the last link whose name contains the given text. The request carries the
  // cookies of the page, so it is made as the administrator.
  const pdf = async (name: string) =>
    (await page.request.get((await page.getByRole('link', { name }).last().getAttribute('href'))!)).text();
  expect(await pdf('Download')).toMatch(/^%PDF/);
  await button(page, 'Back').click();
  await command(row, 'View Submissions').click();
  await expect(command(page, 'View')).toHaveCount(2);
  const [download] = await Promise.all([page.waitForEvent('download'), button(page, 'Export CSV').click()]);
  const csv = await readFile(await download.path(), 'utf8');
  expect(csv).toMatch(/^\uFEFFId,/); // The mark tells a spreadsheet how to read "Zoë".
  expect(csv).toContain('None,,Mill Lane');
  // The apostrophe keeps a spreadsheet from reading =1+1 as a formula. The comma and the quotes
  // put the whole cell in quotes, and those inside are doubled.
  expect(csv).toContain(`"'=1+1, ""<b>Pier Road</b>"""`);
  // The last row is the first submission made, so the list is expected to have the newest on top.
  await command(page, 'View').last().click();
  await expect(page.locator('.answers')).toContainText('=1+1, "<b>Pier Road</b>"');
  expect(await pdf('Download PDF')).toMatch(/^%PDF/);

  await button(page, 'Back').click();
  await heading(page, 'Document Submissions');
  await button(page, 'Back').click();
  async function remove() {
    await row.locator('.veska-delete-button').click();
    await yes(page);
  }
  // Tried while there are submissions, which has to be refused, and again once they are gone.
  await remove();
  await message(page, 'Room check-out cannot be deleted while it has 2 submissions.');
  const request = await site.as(admin);
  // The part of the route after the slash is the id that submissions are filtered by: a route like
  // changes/12 gives 12.
  const submitted: { id: number }[] = await request('GET', `${submissions}?entity_id=${route.split('/')[1]}`);
  // One request deletes them all, with the ids joined by a bar: 7 and 8 become 7|8.
  await request('DELETE', `${submissions}?ids=${submitted.map(({ id }) => id).join('|')}`);
  await remove();
  await expect(row).toHaveCount(0);
});

test('slides are copied, moved and deleted, and logics outlive what they named', async ({ portal, site }) => {
  const request = await site.as(admin);
  const root = '/admin/core/coredocument/api';
  const [{ content_area_id }] = await request('GET', `${root}?CoreDocument_name=Room check-in`);
  // The first request makes the document, the second a version of it, tied by instance_id and
  // filled with the content area of the check-in.
  const { id: instance_id } = await request('POST', root, { name: 'A copy of the check-in' });
  const { id } = await request('POST', root, { name: 'A copy of the check-in', instance_id, content_area_id });
  const page = await portal(admin, `/admin/core/coredocument/edit_document_content/${id}`);
  const slides = page.locator('.slide-list li');
  // Moves a slide by one place with the keyboard: Space picks it up, an arrow moves it, Space
  // drops it. Places count from one, so place 2 is nth(1).
  async function carry(name: string, key: string, place: number) {
    const moved = page.waitForResponse(response => response.request().method() === 'PUT');
    await button(page, `Move ${name}`).press('Space');
    // An arrow pressed before the slide is picked up would not move it, and a drop before it has
    // moved would leave it where it was. Hence a wait after both keys.
    await expect(page.locator('[data-dnd-dragging]')).toHaveCount(1);
    await page.keyboard.press(key);
    await expect(slides.nth(place - 1)).toContainText(name);
    await page.keyboard.press('Space');
    await moved;
    await expect(page.getByRole('status').filter({ hasText: `${name} dropped. Place ${place}` })).toBeAttached();
  }

  await carry('Your arrival', 'ArrowDown', 2);
  await expect(page.locator('.slide-list [aria-current=true]')).toContainText('Your arrival'); // It stays in view.
  await carry('Your arrival', 'ArrowUp', 1);

  await button(page, 'Duplicate slide').click();
  await expect(slides.nth(1).locator('[aria-current=true]')).toContainText('Your arrival');
  await expect(page.locator('.placed-tile .place')).toHaveText(['Q1', 'Q2', 'Q3', 'Q4']);
  // With the copy there are seven slides and this one is the fifth, so one step up makes it the
  // fourth. The reload then proves that the order was stored.
  await carry('The repair', 'ArrowUp', 4);
  await page.reload();
  await expect(slides.nth(3)).toContainText('The repair');

  // The parameter hides the locator of the same name: here it is text, the quoted names of the
  // slides joined by commas.
  const warns = (slides: string) => expect(page.getByRole('dialog')).toContainText(`The logic of ${slides} relies on it`);
  await openSlide(page, 'About you');
  await button(page, 'Delete slide').click();
  await warns('"Your room"'); // It skips there.
  await yes(page);
  await expect(slides).toHaveCount(6);
  await expect(page.locator('.slide-list [aria-current=true]')).toContainText('Sign'); // The next one.
  await openSlide(page, 'Your room');
  // Two logics ask this question: the skip logic of its own slide and the show logic of The
  // repair. The warning has to name both slides.
  await page.locator('.placed-tile').filter({ hasText: 'State of the room' }).getByRole('button', { name: 'Delete' }).click();
  await warns('"Your room", "The repair"');
  await yes(page);
  await expect(page.locator('.placed-tile .place')).toHaveCount(3);
  await settings(page, button(page, 'Edit slide'), async box => {
    await box.getByRole('tab', { name: 'Skip Logic' }).click();
    // By now the question and the slide to skip to are both deleted. The logic has to open
    // nevertheless and say what is missing, and settings submits it unchanged, which must still be
    // accepted.
    await button(box, 'Edit Skip to About you').click();
    await expect(box).toContainText('This question is no longer in the document.');
    await expect(box).toContainText('The present value is not among these choices.');
  });

  await openSlide(page, 'The repair');
  await settings(page, button(page, 'Edit slide'), async box => {
    await box.getByRole('tab', { name: 'Show Logic' }).click();
    await button(box, 'Remove Logic').click();
  });
  await expect(page.locator('.slide-list small')).toHaveText(['Skip Logic']);

  // The submit inside the callback meets this made up refusal, and the dialog has to stay open
  // with its message. The route answers once, so the submit of settings reaches the server and
  // closes the dialog.
  const refusal = { status: 409, json: { message: 'The version is locked.' } };
  await page.route(`**${root}/${id}`, route => route.fulfill(refusal), { times: 1 });
  await settings(page, button(page, 'Edit slide'), async box => {
    await box.locator('.veska-submit-button').click();
    await message(page, 'The version is locked.');
  });

  await link(page, 'Back').click();
  await page.locator('.veska-delete-button').click();
  await yes(page);
  await expect(page.getByText('There are no versions yet.')).toBeVisible();

  const version = await request('POST', root, { name: 'A copy of the check-in', instance_id, content_area_id });
  await page.reload();
  await expect(command(page, 'Publish')).toBeVisible();
  await page.locator('.veska-delete-button').click();
  // Publishes the version while the question whether to delete it is already open. Yes then has to
  // be refused, and the list has to show the new state.
  await request('PUT', `${root}/${version.id}`, { published: 1 });
  await yes(page);
  await message(page, 'This version has been published in the meantime.');
  await expect(command(page, 'Download')).toBeVisible();

  const next = await request('POST', root, { name: 'A copy of the check-in', instance_id, content_area_id });
  await page.reload();
  await expect(command(page, 'Publish')).toBeVisible();
  // The page still offers Publish for a version that is gone. After the refusal the list has to be
  // fresh again: the version left in it is published, so another may be created.
  await request('DELETE', `${root}/${next.id}`);
  await command(page, 'Publish').click();
  await yes(page);
  await message(page, 'This document is not there.');
  await expect(button(page, 'Create Document Version')).toBeEnabled();
});

test('logics, rules and actions by themselves name the questions, options and slides of their document', async ({ portal, site }) => {
  const request = await site.as(admin);
  const [
    {
      _rules: [{ condition }],
    },
  ] = await request('GET', '/admin/core/corelogic/api?CoreLogic_name=Skip to About you&expand=rules');
  // The condition is borrowed from an existing rule, so that the new one asks the same question.
  // Its value starts empty and is chosen on the page.
  const { id } = await request('POST', '/admin/core/corelogic/api', { name: 'Any', _rules: [{ condition, operator: '5', value: [] }] });
  const page = await portal(admin, `/admin/core_logic#edit/${id}`);
  await page.locator('.veska-table-list').getByLabel('Value').selectOption({ label: 'A few marks' });
  await button(page, 'Save Logic').click();
  await message(page, 'The logic has been saved.');

  const [rule] = await request('GET', `/admin/core/corerule/api?CoreRule_logic_id=${id}`);
  await page.goto(`/admin/core_rule#edit/${rule.id}`);
  await expect(page.locator('.veska-chip')).toHaveText('A few marks');
  await button(page, 'Cancel').click();
  await heading(page, 'Rules');
  await expect(page.locator(`tr[data-id="${rule.id}"]`)).toContainText(/Q1\) State of the room.*A few marks/);

  const [action] = await request('GET', '/admin/core/coreaction/api');
  await page.goto('/admin/core_action');
  const row = page.locator(`tr[data-id="${action.id}"]`);
  await expect(row.getByText('About you', { exact: true })).toBeVisible();
  await command(row, 'Edit').click();
  await expect(page.getByLabel('Skip to').locator('option:checked')).toHaveText('About you');

  // The id is meant to fit no slide. The form still has to show the logic and offer the slides of
  // its document; selectOption fails if About you never turns up.
  const lost = await request('POST', '/admin/core/coreaction/api', { logic_id: id, skip: '999999' });
  await page.goto(`/admin/core_action#edit/${lost.id}`);
  await expect(page.getByLabel('Logic').locator('option:checked')).toHaveText('Any'); // The form before has the same fields.
  await page.getByLabel('Skip to').selectOption('About you');
});

test('custom fields are defined, ordered and filled in; Cancel keeps nothing', async ({ portal, site }) => {
  const page = await portal(admin, '/admin/examples/custom-fields');
  await button(page, 'Add custom fields').click();
  await page.locator('#CoreDataSetName').fill('Parking');
  const fresh = page.locator('.veska-table-create');
  for (const [name, type] of [
    ['Number plate', 'String'],
    ['Bay', 'Numeric'],
  ] as const) {
    await fresh.locator('[name=name]').fill(name);
    await fresh.locator('select').selectOption({ label: type });
    if (name === 'Number plate') await fresh.locator('[name=required]').check();
    await button(fresh, 'Add').click();
    await expect(fresh.locator('[name=name]')).toHaveValue('');
  }
  await button(page, 'Save DataSet').click();
  await heading(page, 'Room changes');
  await link(page, 'All data sets').click();
  await page.getByRole('row').filter({ hasText: 'Parking' }).getByRole('button', { name: 'Edit' }).click();
  // Opening the form a second time must neither lose the fields nor list them twice. The body sent
  // below proves it, as toMatchObject also compares the length of an array.
  await button(page, 'Cancel').click();
  await page.getByRole('row').filter({ hasText: 'Parking' }).getByRole('button', { name: 'Edit' }).click();
  const [sent] = await Promise.all([page.waitForRequest(request => request.method() === 'PUT'), button(page, 'Save DataSet').click()]);
  expect(sent.postDataJSON()._data_fields).toMatchObject([{ name: 'Number plate' }, { name: 'Bay' }]);
  await heading(page, 'Data Sets');

  const request = await site.as(admin);
  const fields = '/admin/core/coredatafield/api';
  const [{ id: data_set_id }] = await request('GET', '/admin/core/coredataset/api?CoreDataSet_name=Parking');
  const unwanted = await request('POST', fields, { name: 'Colour', field_type: 'string', data_set_id });
  await page.goto('/admin/core_data_field#order');
  await page.getByRole('combobox').selectOption({ label: 'Parking' });
  await button(page, 'Up: Bay').click();
  await page.getByRole('combobox').selectOption({ index: 0 }); // The new order would be gone.
  await button(page, 'Keep editing').click();
  await expect(page.getByRole('combobox').locator(':checked')).toHaveText('Parking');
  // The field disappears while its order is being changed. The first Save has to fail, drop the
  // missing row and keep Bay on top, so that the second can succeed.
  await request('DELETE', `${fields}/${unwanted.id}`);
  await button(page, 'Save').click();
  await message(page, 'This data field is not there.');
  await expect(page.locator('.ordered-rows b')).toHaveText(['Bay', 'Number plate']);
  await button(page, 'Save').click();
  await message(page, 'The ordering has been modified.');

  await newRoomChange(site);
  // The result is not taken, and the steps go on with the page from above. They rely on portal
  // logging the resident in there.
  await portal('resident@example.com', '/examples/custom-fields');
  const open = () => button(page, 'To the garden side').last().click();
  const [time, plate] = [page.getByLabel('Best time of day'), page.getByLabel('Number plate')];
  await open();
  await time.fill('Never');
  await button(page, 'Cancel').click();
  await open();
  await expect(time).toHaveValue('');
  await time.fill('Morning');
  await button(page, 'Save Custom Fields').click();
  await expect(page.locator('small.error')).toHaveText('Number plate is required');
  // The panel in view has to be the one with the missing field, in the order saved above. Bay is
  // not required, so it may stay empty.
  await expect(page.locator('[role=tabpanel]:visible label')).toContainText(['Bay', 'Number plate']);
  await plate.fill('AB 123');
  await button(page, 'Save Custom Fields').click();
  await message(page, 'The room change has been saved.');
  await page.reload();
  await open();
  await expect(time).toHaveValue('Morning');
  await expect(plate).toHaveValue('AB 123');
});

test.describe(() => {
  test.use({ hosted: { googleMapsApiKey: 'a-key' } });

  test('a submission shows where it was made, or why it cannot', async ({ portal, site }) => {
    const request = await site.as(admin);
    const page = await portal(admin, '/admin');
    const json = { status: 'OK', results: [{ formatted_address: '12 <b>Pier</b> Road' }] };
    // Answers for the map and the address lookup alike, so nothing leaves the machine for them.
    // The header is needed because the browser withholds responses from another origin without it.
    await page.route(/google(apis)?\.com/, route => route.fulfill({ json, headers: { 'access-control-allow-origin': '*' } }));
    async function show(latitude: number, longitude: number) {
      const { id } = await request('POST', '/admin/core/coresubmission/api', { latitude, longitude });
      await page.goto(`/admin/core_document#submission_datas/${id}`);
    }

    await show(-33.5, 151);
    await expect(page.locator('.google-maps-address')).toHaveText('12 <b>Pier</b> Road');
    await expect(page.getByTitle('Map')).toHaveAttribute('src', '//www.google.com/maps/embed/v1/place?q=-33.5,151&zoom=16&key=a-key');
    // No place has these coordinates: they stand for a position that could not be determined, and
    // the page has to say so instead of showing a map.
    await show(-999, -999);
    await expect(page.getByText('Location information was unable to be recorded')).toBeVisible();
    await button(page, 'Back').click();
    await heading(page, 'Documents');
  });
});

test.describe(() => {
  test.use(phone);

  test('in the app the list of documents follows the connection', async ({ app, context }) => {
    const page = await app(admin, 'examples_room_change_document_settings_tile/documents');
    await expect(button(page, 'Create Document')).toBeVisible();
    // The documents have to be on the device before the connection goes, or the list would have
    // nothing to show. A count of 0 is falsy and is polled again.
    await expect
      .poll(() => page.evaluate(`new VESKA.Core.Model.DocumentCollection().fetch({}, { from: 'device' }).then(list => list.length)`))
      .toBeTruthy();
    await context.setOffline(true);
    await expect(button(page, 'Create Document')).toBeHidden();
    await expect(page.locator('[aria-busy=false] table')).toContainText('Room check-in');
    await context.setOffline(false);
    await expect(button(page, 'Create Document')).toBeVisible();
  });
});
