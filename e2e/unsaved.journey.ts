/*
 * Drives the portal and the app through ways of leaving a form, and checks that what was typed
 * stays until somebody agrees to lose it. The entries of `ways` join a form with a way off the
 * page, and the first loop takes them through `leaveTwice` on both hosts. Other tests leave while
 * a save is under way: they hold its PUT in the browser and answer it from the test, so that
 * moment and outcome are theirs to choose. Such a hold has to be laid before Save is pressed, or
 * the request slips past.
 */
import type { Locator, Page, Route } from '@playwright/test';
import { desktop, expect, holdRequest, phone, plainApp, press, stayAfterLink, test } from './fixtures';
import { admit, staff } from './residents';

test.use(desktop);

/**
 * `tile` and `route` make the address on both hosts. With 'main_events' and 'corporate', the
 * portal opens '/events/corporate' by way of `pages`, and the app
 * 'corvanta_main_events_tile/corporate'. A new tile therefore needs an entry in `pages` too.
 */
interface Way {
  tile: 'residents' | 'main_events' | 'main_nav';
  route: string;
  open(page: Page): Promise<unknown>;
  field(page: Page): ReturnType<Page['getByLabel']>;
  /** Takes the form off the page, and nothing else. */
  leave(page: Page): Promise<unknown>;
}

/**
 * Must differ from what the fields hold at first and from what a neighbouring record holds:
 * `leaveTwice` takes its absence from the inputs as proof that the form was discarded.
 */
const typed = 'Not saved yet';
const pages = { residents: '/residents', main_events: '/events', main_nav: '/portfolio-menu' };

/**
 * Takes the name now and the page later, so that the tables below can be written before a test has
 * a page.
 */
const pressing = (name: string) => (page: Page) => press(page, name);
const chooseTab = (name: string) => (page: Page) => page.getByRole('tab', { name, exact: true }).click();
/**
 * Positions count from 0. The tests open 0 and leave by opening 1, so a list needs two rows at
 * least.
 */
const openRow = (position: number) => (page: Page) => page.locator('.veska-super-list-list-row .leading').nth(position).click();

/**
 * The forms come without `leave`; `ways` spreads them and adds it, so that one form can serve
 * several ways out.
 */
const row: Omit<Way, 'leave'> = {
  tile: 'residents',
  route: 'corporate/property/1/residents',
  open: openRow(0),
  field: page => page.getByLabel('Room', { exact: true }),
};
const signInForm: Omit<Way, 'leave'> = {
  tile: 'residents',
  route: 'corporate/property/1/sign-in',
  // The row has to be chosen before its details can be confirmed, and `field` is looked for after
  // both steps.
  async open(page) {
    await openRow(0)(page);
    await press(page, 'Confirm details');
  },
  field: page => page.getByLabel('Student ID'),
};
/**
 * Shares tile, route and field with `row`, and differs in being reached by a button instead of an
 * entry of the list.
 */
const screen = { ...row, open: pressing('Add') };
const panel: Omit<Way, 'leave'> = {
  tile: 'main_events',
  route: 'corporate',
  open: pressing('Add event'),
  // Looks within the panel, since a second field labelled "Title" elsewhere on the page would make
  // the locator ambiguous and fail the step.
  field: page => page.locator('.side-panel').getByLabel('Title'),
};
const dialog: Omit<Way, 'leave'> = {
  tile: 'main_nav',
  route: '',
  async open(page) {
    await page.locator('.veska-corvanta-main-account-nav').click();
    await press(page, 'My account');
  },
  field: page => page.getByLabel('First name'),
};

/** The second Back comes before the app has answered the first. One that would lead out of the app is asked about by the browser, too. */
function goBackTwice(page: Page) {
  // Set before the history moves, because a page stands still under such a dialog until it is
  // answered. To dismiss it means to stay.
  page.once('dialog', question => question.dismiss());
  // Both steps go in one call. Two calls of `page.goBack()` would each wait for the navigation,
  // and the app would have had time to answer the first.
  return page.evaluate(() => {
    history.back();
    history.back();
  });
}

/** The second press comes while the record is still on its way. */
const editByTwoPresses = (page: Page) =>
  page
    .locator('main a[href*="edit/"]')
    .first()
    .evaluate(async (link: HTMLElement) => {
      // Clicks from within the page, on the same element and 50 ms apart. A locator's click would
      // look the link up again and wait until it can be pressed, by which time the record might be
      // there.
      link.click();
      await new Promise(resolve => void setTimeout(resolve, 50));
      link.click();
    });

/**
 * The key becomes part of the test's title. What follows a spread replaces what it brought: `open:
 * editByTwoPresses` takes the place of `openRow(0)`, while tile, route and field stay those of
 * `row`. The 13 entries on two hosts make 26 tests.
 */
const ways: { [way: string]: Way } = {
  'another row': { ...row, leave: openRow(1) },
  'another row beneath a sign-in form': { ...signInForm, leave: openRow(1) },
  'another tab': { ...row, leave: chooseTab('Guardians') },
  'a link to another screen': { ...row, leave: page => page.getByRole('link', { name: 'Audit log' }).click() },
  "the browser's Back": { ...screen, leave: page => page.goBack() },
  "the browser's Back, pressed twice": { ...screen, leave: goBackTwice },
  "the browser's Back from a link that was pressed twice": { ...row, open: editByTwoPresses, leave: page => page.goBack() },
  'the Back button': { ...screen, leave: pressing('Back') },
  'the tab beside a panel': { ...panel, leave: chooseTab('Library') },
  'another entry for a panel': { ...panel, leave: pressing('Add event') },
  'Escape in a dialog': { ...dialog, leave: page => page.keyboard.press('Escape') },
  "a dialog's close mark": { ...dialog, leave: pressing('Close') },
  'Back over a dialog': { ...dialog, leave: page => page.goBack() },
};

/** Keeps editing, which leaves all as it was, and then discards, after which nobody is asked again. */
async function leaveTwice(page: Page, field: Locator, leave: () => Promise<unknown>) {
  const question = page.getByText('Do you want to discard your changes');
  await field.fill(typed);
  // Read once the form is open, since opening may change the address. A Back can move it before
  // the question is put, and "Keep editing" then has to restore it.
  const address = page.url();
  await leave();
  await expect(question).toBeVisible();
  await press(page, 'Keep editing');
  await expect(question).toBeHidden();
  await expect(field).toHaveValue(typed);
  // The cursor has to return to the field as well, so that whoever keeps editing can type on at
  // once.
  await expect(field).toBeFocused();
  await expect(page).toHaveURL(address);

  await leave();
  await press(page, 'Discard');
  // Looks at the inputs of the whole page, because after a discard the field may be gone, emptied
  // or that of another record. With no inputs left the list is empty, which passes too.
  // `evaluateAll` does not wait for anything, hence the retries by `toPass`.
  await expect(async () =>
    expect(await page.locator('input').evaluateAll(inputs => inputs.map(input => (input as HTMLInputElement).value))).not.toContain(typed),
  ).toPass();
  await expect(question).toBeHidden();
}

/** The next save waits until it is answered here. */
const holdSave = (page: Page) =>
  new Promise<Route>(hold => void page.route('**/api/*', route => (route.request().method() === 'PUT' ? hold(route) : route.fallback())));

/** Presses Save and leaves before the server has answered: once it refuses, and once it agrees. */
async function leaveWhileSaving(page: Page, save: string, field: Locator, leave: () => Promise<unknown>, arrived: Locator) {
  await field.fill(typed);
  const address = page.url();
  // Runs twice, and lays a new hold each time. Playwright asks the route that was added last
  // first, so the second save reaches the second promise and not the first, which is already
  // settled.
  async function saveAndLeave() {
    const sent = holdSave(page);
    await press(page, save);
    const request = await sent;
    // Typing during a save must have no effect: after the refusal the field holds "Not saved yet"
    // and not "Not saved yetToo late". `fill` would wait for a field that can be edited, whereas
    // this just sends the keys.
    await field.pressSequentially('Too late');
    await leave();
    return request;
  }

  // A refusal calls the leaving off: the form stays where it was with its text, ready for another
  // try.
  const refused = await saveAndLeave();
  await refused.fulfill({ status: 422, json: { message: 'Not today.' } });
  await expect(page.getByText('Not today.').first()).toBeVisible();
  await expect(field).toHaveValue(typed);
  await expect(page).toHaveURL(address);

  // Saves the same text again without retyping it. This time the leaving that was put off is
  // carried out, with no second press of the link.
  const accepted = await saveAndLeave();
  await accepted.fulfill({ json: accepted.request().postDataJSON() }); // Nothing is stored: neighbours share these people.
  await expect(arrived).toBeVisible();
  await expect(field).toBeHidden();
  // Checked after the arrival, when a question would have had its chance to appear. What was saved
  // is no longer something to lose.
  await expect(page.getByText('Do you want to')).toHaveCount(0);
}

for (const host of ['portal', 'app'] as const) {
  for (const [way, { tile, route, open, field, leave }] of Object.entries(ways)) {
    test(`${host}: ${way} takes nothing away unasked`, async ({ portal, app }) => {
      const page = await (host === 'portal' ? portal(staff, `${pages[tile]}/${route}`) : app(staff, `corvanta_${tile}_tile/${route}`));
      await open(page);
      await leaveTwice(page, field(page), () => leave(page));
    });
  }
}

test('a link that is followed during a save waits for its answer', async ({ portal }) => {
  const page = await portal(staff, `${pages[row.tile]}/${row.route}`);
  await row.open(page);
  // Kept as a function because `leaveWhileSaving` leaves twice, after the save that is refused and
  // after the one that is accepted.
  const leave = () => page.getByRole('link', { name: 'Audit log' }).first().click();
  await leaveWhileSaving(page, 'Update', row.field(page), leave, page.getByRole('heading', { name: 'Audit log' }));
});

test("another property during a save of one's settings waits for its answer", async ({ portal }) => {
  const page = await portal('corporate@example.com', '/property-settings/corporate/property/1');
  await chooseTab('Notification Configuration')(page);
  // The group narrows the search to one notice, as "Title" alone does not tell which notice is
  // meant.
  const title = page.getByRole('group', { name: 'Welfare Check Notice', exact: true }).getByLabel('Title');
  const leave = () => page.getByRole('link', { name: 'Banksia Court' }).click();
  await leaveWhileSaving(page, 'Save', title, leave, page.getByRole('heading', { name: 'Banksia Court' }));
});

/**
 * The keys appear in the test titles. The field of `post` also serves the test about copying a
 * template.
 */
const slowSaves = {
  resident: { person: staff, address: `${pages.residents}/${row.route}`, field: row.field, save: 'Update' },
  post: {
    person: 'corporate@example.com',
    address: '/posts/corporate/portfolio/1',
    // Matches the beginning of the name, so that a label with something after "Title" is found as
    // well.
    field: (page: Page) => page.getByRole('textbox', { name: /^Title/ }),
    save: 'Save',
  },
};

for (const [what, { person, address, field, save }] of Object.entries(slowSaves)) {
  test(`whoever leaves a save of a ${what} that nobody answers is asked, and goes on typing in the next`, async ({ portal }) => {
    const page = await portal(person, address);
    await openRow(0)(page);
    await field(page).fill(typed);
    // The save stays open until `late.fulfill` below, through the opening of two other forms.
    const sent = holdSave(page);
    await press(page, save);
    await stayAfterLink(page, 'Universities');
    await openRow(1)(page);
    await expect(page.getByText('This is still being saved.')).toBeVisible();
    await press(page, 'Yes');
    // After "Yes" the next row shows its own value, and not the text of the save that was left
    // behind.
    await expect(field(page)).not.toHaveValue(typed);

    await openRow(0)(page);
    await field(page).fill('Opened again');
    const late = await sent;
    await late.fulfill({ json: late.request().postDataJSON() });
    // The message shows that the late answer has been dealt with. Without this wait the check
    // below could pass before the answer had any chance to overwrite the new text.
    await expect(page.getByText('has been saved')).toBeVisible();
    await expect(field(page)).toHaveValue('Opened again');
  });
}

test('who goes on typing while another page is on its way keeps that', async ({ portal }) => {
  const page = await portal(staff, `${pages[row.tile]}/${row.route}`);
  const address = page.url();
  // The pattern asks for a digit after `api/`, so it holds the request for a single record and
  // lets the list through.
  const held = holdRequest(page, /corvantastudent\/api\/\d/);
  await page.locator('main a[href*="edit/"]').first().click();
  const asked = await held;
  // Opens a form while the page behind the link is still being fetched. Typing in it has to call
  // that earlier navigation off when its data come at last.
  await openRow(1)(page);
  await row.field(page).fill(typed);
  await asked.continue();
  await expect(page).toHaveURL(address);
  await expect(row.field(page)).toHaveValue(typed);
});

test('who goes on typing while the page before is on its way can still go back', async ({ app }) => {
  const page = await app(staff, 'corvanta_residents_tile/auditlog/1');
  const log = page.getByRole('heading', { name: 'Audit log' });
  await expect(log).toBeVisible();
  // Setting the hash adds an entry to the history, so that Back has the audit log to return to.
  // `void` keeps the assigned text from being handed back to the test.
  await page.evaluate(() => void (location.hash = 'corvanta_residents_tile/edit/1'));
  await expect(row.field(page)).toBeVisible();
  const held = holdRequest(page, '**/corvantaauditlog/api*');
  await press(page, 'Back');
  const asked = await held;
  await row.field(page).fill(typed);
  await asked.continue();
  // The typing has called off the first Back, yet its history entry must survive: the second Back
  // asks, and "Discard" leads to the log.
  await expect(page).toHaveURL(/edit\/1$/);
  await press(page, 'Back');
  await press(page, 'Discard');
  await expect(log).toBeVisible();
});

test('who cancels the copy of a template while it is being stored goes on typing in the template', async ({ portal }) => {
  const page = await portal('corporate@example.com', '/posts/corporate/portfolio/1');
  await chooseTab('Library')(page);
  await openRow(0)(page);
  await press(page, 'Apply');
  await page.getByRole('dialog').getByLabel('Select All').check();
  const held = holdRequest(page, '**/corvantapost/api*');
  await press(page, 'Copy');
  // Waits until the copy has really been sent. A "Cancel" before that would test a copy that was
  // never begun.
  const copying = await held;
  await press(page, 'Cancel');
  const title = slowSaves.post.field(page);
  await title.fill(typed);
  // Goes on to the server, unlike the held saves, so a copy is stored here.
  await copying.continue();
  await expect(page.getByText('has been saved')).toBeVisible();
  await expect(title).toHaveValue(typed);
});

test('the late answer to a save leaves a dialog alone that was opened since', async ({ portal }) => {
  const page = await portal(staff, pages[dialog.tile]);
  await dialog.open(page);
  await dialog.field(page).fill(typed);
  const sent = holdSave(page);
  await press(page, 'Save');
  const late = await sent;
  await press(page, 'Close');
  await press(page, 'Yes');

  await dialog.open(page);
  await dialog.field(page).fill('Opened again');
  // Listens before the save is answered, because the reading that follows may be over by the time
  // the next line runs.
  const answered = page.waitForResponse(response => response.request().method() === 'GET');
  await late.fulfill({ json: late.request().postDataJSON() });
  await answered; // The session's member is read once the save has gone well.
  await expect(dialog.field(page)).toHaveValue('Opened again');
});

test('a page of the portal that is left altogether asks in the words of the browser', async ({ portal }) => {
  const page = await portal(staff, '/events/corporate');
  await press(page, 'Add event');
  await panel.field(page).fill(typed);
  await stayAfterLink(page, 'Posts');
  await expect(panel.field(page)).toHaveValue(typed);
});

/**
 * Moves the first entry by keyboard, which needs no positions of a mouse.
 */
const stepDown = (page: Page) => page.locator('main [data-handle]').first().press('ArrowDown');

// The keys serve as address and as title, the values make a move that the page saves with a PUT.
for (const [address, move] of Object.entries({
  '/admin/pages/page/1': stepDown,
  '/menus#menu/1': stepDown,
  async '/examples/board#1'(page: Page) {
    await page
      .getByRole('button', { name: /^Move / })
      .first()
      .click();
    await page.getByRole('menuitem', { name: 'Move to Bottom' }).click();
  },
})) {
  test(`${address}: so does one with a move that is not stored yet`, async ({ portal }) => {
    const page = await portal('admin@example.com', address);
    // A handler that returns without answering leaves the request pending, so the move stays
    // unsaved for the rest of the test.
    await page.route('**/*', route => (route.request().method() === 'PUT' ? undefined : route.fallback())); // Never answered.
    const sent = page.waitForRequest(request => request.method() === 'PUT');
    await move(page);
    await sent;
    await stayAfterLink(page, 'Pelbrook');
  });
}

test('a sub-region that was looked up on the map is nothing to lose', async ({ portal }) => {
  const page = await portal('corporate@example.com', '/corporate/property');
  await openRow(0)(page);
  await page.getByLabel('SubRegion').selectOption('North Wing');
  await openRow(1)(page);
  // The empty value shows that the second property has arrived, so it must have no sub-region of
  // its own. The absence of a dialog means something after that.
  await expect(page.getByLabel('SubRegion')).toHaveValue('');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('the second half of a double click does not press what the first has uncovered', async ({ portal, site }) => {
  // A resident of its own, so that the reset cannot disturb another journey.
  const { list } = await admit(site, 'Aardvark');
  const page = await portal(staff, list);
  await press(page, 'Reset status of Robin Aardvark');
  // The first click closes the dialog, and the second lands on whatever lay beneath it. The
  // extended view must not open from that.
  await page.getByRole('button', { name: 'Cancel', exact: true }).dblclick();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.locator('.extended-view-shown')).toHaveCount(0);
});

test.describe('on a phone', () => {
  test.use({ ...phone, ...plainApp });

  for (const [address, add] of Object.entries({ '/events': 'Add event', '/posts': 'Add' })) {
    test(`the browser's Back closes the panel that covers ${address}, and takes nothing away unasked`, async ({ portal }) => {
      const page = await portal(staff, `${address}/pelbrook-staff/property/1`);
      await page.setViewportSize({ width: 844, height: 390 }); // Held sideways, it is wider than many a tablet.
      await press(page, add);
      await leaveTwice(page, page.getByRole('textbox', { name: /^Title/ }), () => page.goBack());
      // The way in is there again, so Back has closed the panel and not left the page beneath it.
      await expect(page.getByRole('button', { name: add, exact: true })).toBeVisible();
    });
  }

  for (const way of ["the browser's Back", "the title bar's Back"]) {
    test(`${way} during a save waits for its answer`, async ({ app }) => {
      const page = await app('resident@example.com', 'core_app_page_tile/house-rules');
      const heading = page.getByRole('heading', { name: 'House rules' });
      await expect(heading.first()).toBeVisible();
      // Goes there by the hash so that "House rules" lies one step back in the history, where both
      // ways are to lead.
      await page.evaluate(() => void (location.hash = 'core_user_details_tile'));
      const back = () => page.getByRole('banner').getByRole('button', { name: 'Back' }).click();
      const leave = way === "the browser's Back" ? () => page.goBack() : back;
      await leaveWhileSaving(page, 'Update Details', page.getByLabel('First name'), leave, heading.first());
    });
  }

  for (const way of ['the menu', "the title bar's Back"]) {
    test(`${way} takes nothing away unasked`, async ({ app }) => {
      const page = await app('resident@example.com', 'core_app_page_tile/house-rules');
      // Two presses make one way of leaving: the menu has to open over the unsaved form before its
      // link can be followed.
      const choose = async (name: string) => {
        await press(page, 'Menu');
        await page.getByRole('navigation', { name: 'Menu' }).getByRole('link', { name }).click();
      };
      await page.evaluate(() => void (location.hash = 'core_user_details_tile'));
      const back = () => page.getByRole('banner').getByRole('button', { name: 'Back' }).click();
      await leaveTwice(page, page.getByLabel('First name'), way === 'the menu' ? () => choose('Contact') : back);
    });
  }
});
