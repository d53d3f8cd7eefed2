/*
 * Drives the workflow scheme editor and the progress page in a browser, and checks what was stored
 * by asking the same server through `request`. The fixture `own` starts a server for the test that
 * uses it, and `baseURL` leads relative addresses there. Two compose functions build the same
 * rule, one with the mouse and one with the keys, so that a single test body runs with either.
 * Checks on locators wait by themselves, whereas plain reads such as `names` or `stored` take what
 * is there at that moment and need a waiting check around or before them.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, Site, test as base } from './fixtures';

// They change the one scheme of room changes, so each has a server of its own.
const test = base.extend<{ own: Site }>({
  // oxlint-disable-next-line no-empty-pattern -- Playwright reads from the pattern what a fixture needs.
  own: async ({}, use) => {
    const site = await Site.start();
    await use(site);
    // Playwright comes back here once the test has ended, whether it passed or failed.
    await site.stop();
  },
  // Since this depends on `own`, asking for the base address is enough to start the server, even
  // in a test that never names it.
  baseURL: ({ own }, use) => use(own.address),
});

/**
 * Without `exact` a name also matches as part of a longer one, in any case of letters, so "No"
 * could find other buttons too.
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
const message = (page: Page, text: string) => expect(page.locator('.veska-message')).toContainText(text);
/**
 * The chain of direct children leaves out the `.new` row, which stands beside the list, so
 * `first()` and `nth()` count only what is in the list.
 */
const rows = (page: Page, kind: 'steps' | 'transitions') => page.locator(`.${kind} > ol > li > .scheme-row`);
/**
 * Reads the property and not the attribute, as typing changes only the former. It does not wait
 * and may return an empty list, which is why callers poll it.
 */
const names = (of: Locator) => of.locator('[name=name]').evaluateAll(inputs => inputs.map(input => (input as HTMLInputElement).value));

async function addTransition(page: Page, name: string, target: string) {
  const row = page.locator('.transitions > .new');
  await row.getByLabel('Name').fill(name);
  await row.getByLabel('Step to scheme').selectOption({ label: target });
  // The second click must not leave an "is required" complaint on the row. A transition added
  // twice would show up later, when the names are compared.
  await button(row, 'Add').dblclick();
  await expect(row.getByText('is required')).toHaveCount(0);
}

/** Drags a block by its left end out of the toolbox, to this point of the page. */
async function drag(page: Page, type: string, to: { x: number; y: number }) {
  const from = (await page.locator(`.blocklyFlyout .${type} > .blocklyPath`).boundingBox())!;
  await page.mouse.move(from.x + 5, from.y + from.height / 2);
  await page.mouse.down();
  // Eight moves instead of one jump let the workspace follow the drag and notice a socket nearby
  // before the button is released.
  await page.mouse.move(to.x, to.y, { steps: 8 });
  await page.mouse.up();
}

const placed = (page: Page, selector: string) => page.locator(`.blocklySvg ${selector}`);

async function freeSocket(page: Page, type: string) {
  // Takes the first empty place of the block. The offsets equal those by which `drag` grips a
  // block: for a socket at 400, 200 with a height of 24 the point is 405, 212, so the left edge of
  // the dragged block lands on 400.
  const { x, y, height } = (await placed(page, `.${type} > .blocklyOutlinePath`).first().boundingBox())!;
  return { x: x + 5, y: y + height / 2 };
}

async function composeByMouse(page: Page) {
  const area = (await page.locator('.rule-workspace').boundingBox())!;
  // The order matters, since each block brings the socket for the next one. Nothing is put on the
  // right of the comparison, and the test still expects `== 0` there.
  await drag(page, 'workflow_controls_if', { x: area.x + 300, y: area.y + 100 });
  await drag(page, 'logic_compare', await freeSocket(page, 'workflow_controls_if'));
  await drag(page, 'workflow_attribute', await freeSocket(page, 'logic_compare'));
  await placed(page, '.workflow_attribute').click();
  await page.getByRole('option', { name: 'rent_owing' }).click();
}

/** Takes a block out of the toolbox by its keys, and puts it where the cursor stands. `heard` is what a screen reader says of it. */
async function put(page: Page, type: string, heard: string) {
  const toolboxBlock = page.locator(`.blocklyFlyout .${type} > .blocklyActiveFocus`);
  await page.keyboard.press('t');
  // Goes down the toolbox until the wanted block has the focus. A type that the toolbox lacks
  // would keep this running until the test times out.
  while (!(await toolboxBlock.count())) await page.keyboard.press('ArrowDown');
  await expect(toolboxBlock).toHaveAccessibleName(heard);
  await page.keyboard.press('Enter');
  // After Enter the block is either in its place already or still being carried, and both are fine
  // here.
  await expect(placed(page, `.${type}`).or(page.locator(`.${type}.blocklyDragging`))).toBeVisible();
  // Enter puts down what is carried. So does the focus when it goes back to the toolbox, from where Tab leads to the block.
  const cursor = placed(page, `.${type}:not(.blocklyDragging) > .blocklyActiveFocus`);
  await expect(async () => {
    // Presses at most one key a round and then looks for up to a second, so that a slow reaction
    // is not answered with a further key straight away. Once the cursor stands on the block, no
    // key is sent.
    if (!(await cursor.count())) await page.keyboard.press((await toolboxBlock.count()) ? 'Tab' : 'Enter');
    await expect(cursor).toBeVisible({ timeout: 1000 });
  }).toPass();
  // Moves on from the block to what it contains, so that the next `put` or Enter applies there.
  // After the first block this is the "Empty place in if ?".
  await page.keyboard.press('ArrowRight');
}

async function composeByKeyboard(page: Page) {
  await page.getByRole('dialog').getByLabel('Name').press('Tab');
  await put(page, 'workflow_controls_if', 'if ?');
  await expect(page.locator('.blocklyActiveFocus')).toHaveAccessibleName('Empty place in if ?');
  await put(page, 'logic_compare', '? = ?');
  await put(page, 'workflow_attribute', 'free_rooms');
  await page.keyboard.press('Enter');
  // The arrow keys must reach the open list and not the workspace, so the option is awaited first.
  // The loop counts on `rent_owing` being two presses down.
  await page.getByRole('option', { name: 'rent_owing' }).waitFor();
  for (const key of ['ArrowDown', 'ArrowDown', 'Enter']) await page.keyboard.press(key);
}

for (const [address, compose] of [
  ['/examples/workflow', composeByMouse],
  ['/examples/workflow-admin', composeByKeyboard],
] as const) {
  test(`a scheme is designed with a rule, saved, and opened again unchanged (${address})`, async ({ portal, own }) => {
    const request = await own.as('admin@example.com');
    // Without the association the editor offers to create a scheme, as the heading shows. Scheme 1
    // itself remains, so the new one gets the id 2, for which `stored` asks.
    await request('DELETE', '/admin/core/coreworkflowassociation/api/1');
    const page = await portal('admin@example.com', `${address}#workflow/editscheme`);
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Create Workflow Scheme for Examples ExamplesRoomChange');
    await page.locator('#CoreWorkflowSchemeName').fill('Swap');
    const newStep = page.locator('.steps > .new').getByLabel('Name');
    for (const name of ['Asked', 'Mistake', 'Done']) {
      await newStep.fill(name);
      await newStep.press('Enter');
      // The field empties when the step has been taken over. Filling in the next name before that
      // could lose one of them.
      await expect(newStep).toHaveValue('');
    }
    await expect(page.locator('.steps > output')).toHaveText('3 workflow step schemes');
    // "Mistake" becomes the start, and soon the target of "Astray". Deleting it must therefore
    // remove that transition and leave the scheme without a start, which the first attempt to save
    // then reports.
    await rows(page, 'steps').nth(1).getByLabel('Start').check();
    await button(rows(page, 'steps').first(), 'Edit Transitions').click();
    await addTransition(page, 'Astray', 'Mistake');
    await addTransition(page, 'Finish', 'Done');
    await button(rows(page, 'steps').nth(1), 'Delete').click();
    await button(page.getByRole('dialog'), 'Yes').click();
    await expect.poll(() => names(rows(page, 'transitions'))).toEqual(['Finish']);

    await button(page, 'Edit transition rules').click();
    await expect(button(page, 'Save Rule')).toBeEnabled();
    await compose(page);
    await button(page, 'Save Rule').click();

    await button(page, 'Save Workflow Scheme').click();
    await message(page, 'Please mark one step as the start.');
    await rows(page, 'steps').first().getByLabel('Start').check();
    await button(page, 'Save Workflow Scheme').click();
    await message(page, 'The workflow scheme has been saved.');
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Room changes');
    const stored = async () =>
      JSON.stringify(
        await request('GET', '/admin/core/coreworkflowscheme/api/2?expand=step_schemes.transition_from_schemes.rule'),
        (key, value) => (key === 'modified' ? undefined : value),
      );
    const first = await stored();
    expect(first).toContain("if (!($entity['rent_owing'] == 0))");

    await page.goto(`${address}#workflow/editscheme`);
    await expect.poll(() => names(rows(page, 'steps'))).toEqual(['Asked', 'Done']);
    await button(rows(page, 'steps').first(), 'Edit Transitions').click();
    await expect(rows(page, 'transitions').locator('option:checked')).toHaveText('Done');
    await button(page, 'Edit transition rules').click();
    await placed(page, '.workflow_controls_if > .blocklyPath').click({ position: { x: 5, y: 5 } });
    // Loading the rule must not count as a step that can be undone, or this would empty the
    // workspace. The click before it puts the focus on the block, near its corner and away from
    // its fields.
    await page.keyboard.press('Control+z');
    await expect(placed(page, '.workflow_controls_if')).toContainText('rent_owing');
    await button(page, 'Save Rule').click();
    await button(page, 'Save Workflow Scheme').click();
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Room changes');
    expect(await stored()).toBe(first);
  });
}

test('a step does not close over a half-typed transition, and opens again for one that has lost its name', async ({ portal }) => {
  const page = await portal('admin@example.com', '/examples/workflow#workflow/editscheme');
  const opener = (step: number) => button(page, 'Edit Transitions').nth(step);
  await opener(0).click();
  const typed = page.locator('.transitions > .new');
  await typed.getByLabel('Name').fill('Half');
  // Enter with a name but no target adds nothing and moves the focus to the missing field. The row
  // is now half-typed, which must keep the first step open when the second is clicked.
  await typed.getByLabel('Name').press('Enter');
  await expect(typed.getByLabel('Step to scheme')).toBeFocused();
  await opener(1).click();
  await expect(opener(0)).toHaveAttribute('aria-expanded', 'true');
  await expect(typed.getByLabel('Name')).toHaveValue('Half');

  await button(typed, 'Clear').click();
  await rows(page, 'steps').last().getByLabel('Name').fill('Moved');
  await rows(page, 'transitions').first().getByLabel('Name').fill('');
  await expect(page.getByRole('listitem', { name: 'Moved', exact: true })).toBeVisible();
  await opener(0).click();
  // An emptied name in a listed transition does not hold the step open, unlike text in the new
  // row. It is reported on saving instead.
  await expect(opener(0)).toHaveAttribute('aria-expanded', 'false');
  await button(page, 'Save Workflow Scheme').click();
  await expect(rows(page, 'transitions').first()).toContainText('Name is required');
});

test('a rule that cannot be read is replaced only when asked, and a name with a quote stays a text', async ({ portal, own }) => {
  const request = await own.as('admin@example.com');
  const rule = '/admin/core/coreworkflowrule/api/1';
  const { xml } = await request('GET', rule);
  const page = await portal('admin@example.com', '/examples/workflow');
  // Puts the given text into rule 1 behind the editor's back, then opens that rule through the
  // second step and tries to save it.
  async function saveRuleOf(stored: string) {
    await request('PUT', rule, { xml: stored });
    await page.goto('/examples/workflow#workflow/editscheme');
    await button(page, 'Edit Transitions').nth(1).click();
    await button(page, 'Edit transition rules').first().click();
    await button(page, 'Save Rule').click();
  }
  async function saveScheme() {
    await button(page, 'Save Workflow Scheme').click();
    await expect(page.getByRole('heading', { level: 1 })).toHaveText('Room changes');
    return request('GET', rule);
  }

  // This XML breaks off in the middle and cannot be parsed. Answering "No" and then cancelling
  // must leave it untouched, even when the scheme around it is saved.
  await saveRuleOf('<xml><block');
  await button(page, 'No').click();
  await button(page.getByRole('dialog'), 'Cancel').click();
  expect((await saveScheme()).xml).toBe('<xml><block');

  await saveRuleOf(xml.replace('free_rooms', "it's'].exit().['"));
  await page.goBack();
  await expect(page.getByRole('dialog')).toContainText('discard your changes');
  await button(page, 'Keep editing').click();
  // Each quote of the name has a backslash before it, so the brackets and the call after it remain
  // part of one string. `String.raw` keeps these backslashes as they are written.
  expect((await saveScheme()).code).toContain(String.raw`$entity['it\'s\'].exit().[\''] > 0`);
});

test('a scheme keeps the step on which an item stands, the start that was chosen, and the step that a colleague has added meanwhile', async ({
  portal,
  own,
}) => {
  const request = await own.as('admin@example.com');
  const address = (name: string, id: number | '' = '') => `/admin/core/coreworkflow${name}/api/${id}`;
  const page = await portal('admin@example.com', '/examples/workflow#workflow/editscheme');
  await page.locator('#CoreWorkflowSchemeName').fill('Swap');
  await button(rows(page, 'steps').nth(2), 'Delete').click();
  await expect(page.getByRole('dialog')).toContainText('The step "Approval" cannot be deleted while an item stands on it.');
  await page.keyboard.press('Escape');
  // From here on a colleague changes the same scheme by request, while the open page still holds
  // what it loaded earlier. Saving the page must write its own changes without undoing these.
  await request('PUT', address('scheme', 1), { description: 'From one room to another' });
  const { id } = await request('POST', address('stepscheme'), { name: 'Second thoughts', workflow_scheme_id: 1 });
  const transition = { name: 'Hesitate', step_from_scheme_id: 1, step_to_scheme_id: id };
  const { id: added } = await request('POST', address('transitionscheme'), transition);
  await rows(page, 'steps').nth(2).getByLabel('Start').check();
  // The colleague marks another step after the choice on the page was made. The later save has to
  // win and clear this mark.
  await request('PUT', address('stepscheme', 2), { is_start: 1 });
  await button(page, 'Save Workflow Scheme').click();
  await message(page, 'The workflow scheme has been saved.');
  expect(await request('GET', address('scheme', 1))).toMatchObject({ name: 'Swap', description: 'From one room to another' });
  expect(await request('GET', address('transitionscheme', added))).toMatchObject(transition);
  // Matching an array also compares its length, so this shows that exactly one step is the start.
  expect(await request('GET', `${address('stepscheme')}?CoreWorkflowStepScheme_is_start=1`)).toMatchObject([{ name: 'Approval' }]);
});

test('staff start an item and move it to its end, once its rule allows', async ({ portal, own }) => {
  const page = await portal('staff@example.com', '/examples/workflow');
  const status = page.locator('.workflow-status strong');
  // Matches a part of the name, unlike `button`, so further words on the button do no harm.
  const move = (name: string) => page.getByRole('button', { name });
  await page.getByRole('link', { name: /room 1\.15/ }).click();
  await expect(page.getByText('Workflow "Room change" is not started. Would you like to start it?')).toBeVisible();
  await button(page, 'Start the Workflow').dblclick();
  await expect(status).toHaveText('Requested');
  await expect(page.locator('.workflow-status')).toBeFocused();
  await move('Hand in').press('Enter');
  await expect(status).toHaveText('Room check');
  await expect(page.locator('.workflow-status')).toBeFocused();
  await move('Room is free').click();
  await message(page, 'The rule of "Room is free" is not fulfilled.');

  await page.goto('/examples/workflow-admin#workflow/progress/2');
  // Here a move is not offered while its rule fails, whereas the first page showed it and refused
  // it on the click. A list with one pattern demands exactly one button.
  await expect(page.locator('.workflow-now .button')).toHaveText([/House is full/]);
  const request = await own.as('staff@example.com');
  await request('PUT', '/feature/examples/examplesroomchange/api/2', { rent_owing: 0 });
  await page.reload();
  // Each click waits for its button, which appears only once the move before it has been made.
  for (const name of ['Room is free', 'Approve', 'Moved in']) await move(name).click();
  await expect(page.locator('.veska-workflow-current-step th')).toHaveText('Closed');
  await expect(page.locator('.workflow-now .button')).toHaveCount(0);
  await button(page, 'Cancel').click();
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Room changes');
});
