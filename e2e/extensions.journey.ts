/*
 * Drives the example board, checkout, card scan and moving-out wizard through a browser, as a user
 * would. Small helpers find columns, cards and menu entries by their visible text, and the tests
 * chain them into long stories in which a step builds on what earlier steps left behind, so steps
 * cannot be reordered freely. Failures are staged with page.route, which answers in place of the
 * server. Changes made elsewhere are staged with site.as, which sends requests to the server while
 * the open page knows nothing of them.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, phone, test } from './fixtures';
import { unique } from './house';

/**
 * The exact match matters: without it "Update" would also find "Update Address", "Pay" would find
 * "Pay Now", and "Delete" would find "Move & Delete".
 */
const button = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
const message = (page: Page) => page.locator('.veska-message');
const column = (page: Page, name: string) => page.locator('.column-content-block').filter({ has: page.getByRole('heading', { name }) });
const titlesIn = (page: Page, name: string) => column(page, name).locator('.item-content-field p');
/**
 * Searches all columns, so the same locator follows a card when it moves. The text may match
 * anywhere in a card, so a title used here must not be part of another card's text.
 */
const card = (page: Page, title: string) => page.locator('.item-content-field').filter({ hasText: title });

async function choose(menu: Locator, entry: string) {
  await menu.click();
  // The entry is looked up on the whole page, not inside the button that opened the menu.
  await menu.page().getByRole('menuitem', { name: entry }).click();
}

async function enter(field: Locator, text: string) {
  await field.fill(text);
  await field.press('Enter');
}

async function middleOf(locator: Locator) {
  // The box is measured once and is not followed afterwards, so the page must have come to rest
  // first. A box at x 100 with a width of 40 gives x 120.
  const { x, y, width, height } = (await locator.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

/** Waits until the card has glided to its place, and the server has answered. */
const settled = (page: Page) => expect(page.locator('[data-dnd-placeholder], .item-content-field[aria-busy]')).toHaveCount(0);

test('a board, from empty to a card that is moved to another board', async ({ portal }) => {
  const page = await portal('staff@example.com', '/examples/board');
  await button(page, 'Create Board').click();
  // Only the first request is answered with 503, so "Try again" gets through to the server. The
  // route has to stand before the name is entered, because Enter sends it.
  await page.route('**/examplesboard/api', route => route.fulfill({ status: 503 }), { times: 1 });
  await enter(page.getByLabel('Name'), 'Open day');
  await button(page, 'Try again').click();
  for (const name of ['Soon', 'Later']) {
    await button(page, 'Add a column').click();
    await enter(page.locator('#BoardTileCategoryName'), name);
  }
  for (const title of ['Balloons', 'Cake', 'Signs']) await enter(page.getByLabel('Add an item to Soon'), title);
  await expect(column(page, 'Soon')).toContainText('(3)');
  // The coordinates below are read once. A card still gliding would leave the mouse pressing on
  // the place it has just left.
  await settled(page);

  const [from, to] = [await middleOf(card(page, 'Cake').locator('p')), await middleOf(column(page, 'Later'))];
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  // Eight moves on the way, not one jump, so that the page sees the pointer travel.
  await page.mouse.move(to.x, to.y, { steps: 8 });
  // The placeholder shows that the page has taken "Later" as the target. Letting go before that
  // could drop the card back where it came from.
  await expect(column(page, 'Later').locator('[data-dnd-placeholder]')).toBeAttached();
  await page.mouse.up();
  await expect(column(page, 'Later')).toContainText('(1)');

  // The same by keyboard: Space lifts, the arrow moves, Space drops. With Cake gone, "Soon" holds
  // Balloons and Signs, so a single step down puts Signs first.
  await card(page, 'Balloons').locator('p').press('Space');
  await expect(page.locator('[data-dnd-dragging]')).toBeAttached();
  await page.keyboard.press('ArrowDown');
  await expect(titlesIn(page, 'Soon').first()).toHaveText('Signs');
  await page.keyboard.press('Space');
  // A reload while the new order is still being saved could lose it, and the order is checked
  // after the reload.
  await settled(page);

  await page.reload(); // The cards of "Soon" come in the order in which they were made, and are put into their own.
  await choose(button(page, 'Menu of Later'), 'Rename');
  await enter(page.getByRole('textbox', { name: 'Column name' }), 'Now');
  // Listening begins before the click, since an answer that came sooner would be missed. It is
  // awaited before the reload, which could otherwise cut the request off.
  const ordered = page.waitForResponse(response => response.url().endsWith('column/api') && response.request().method() === 'PUT');
  await choose(button(page, 'Menu of Now'), 'Move Left');
  await ordered;
  await page.reload();
  await expect(page.locator('.category-display-name')).toHaveText(['Now', 'Soon']);
  // The texts come in page order, column by column: "Now" stands on the left with Cake, then
  // "Soon" with Signs before Balloons, as the keyboard left them.
  await expect(page.locator('.item-content-field p')).toHaveText(['Cake', 'Signs', 'Balloons']);

  // The refused move must leave Cake on this board, because the next steps open its menu again to
  // send it to Repairs.
  await choose(button(card(page, 'Cake'), 'Move Cake'), 'Move to: Garden club');
  await expect(page.getByText('Could not move to board. Invalid board or no statuses configured.')).toBeVisible();
  await page.keyboard.press('Escape');
  await choose(button(card(page, 'Cake'), 'Move Cake'), 'Move to: Repairs');
  await expect(message(page)).toContainText('Card successfully moved to board.');
  // The board is picked by a part of its name in small letters. Cake has to show up there in the
  // column "Reported".
  await page.locator('.board-selector input').fill('rep');
  await page.getByRole('option', { name: 'Repairs' }).click();
  await expect(column(page, 'Reported')).toContainText('Cake');

  await choose(button(card(page, 'Cake'), 'Options Cake'), 'Archive');
  await button(page, 'Yes').click();
  await expect(card(page, 'Cake')).toHaveCount(0);
  await choose(button(page, 'Board Options'), 'Show Archived Items');
  // Capitals and a part of the title are enough to find Cake. The s flag below lets the dot cross
  // line breaks between the title and "Archived".
  await page.getByPlaceholder('Search...').fill('CAK');
  await expect(page.locator('.item-content-field')).toHaveText([/Cake.*Archived/s]);
});

test('what the server refuses on a board goes back, with a message', async ({ portal, site }) => {
  const page = await portal('staff@example.com', '/examples/board#1');
  const everything = page.locator('.category-display-name, .item-content-field p');
  await expect(everything).toHaveCount(22);
  // The names of all columns and cards, 22 in all, as they stand before anything is refused. Later
  // checks compare both the texts and their order with this list.
  const before = await everything.allTextContents();
  // Waits for the message, then for the board to look as before, and then closes the message. If
  // it stayed open, the next check for the same words could pass on the old one.
  const isRefused = async (told: string) => {
    await expect(page.getByText(told)).toBeVisible();
    await expect(everything).toHaveText(before);
    await page.getByRole('button', { name: /^(Dismiss|OK)$/i }).click();
  };
  // For a column that has cards: the dialog asks where they should go, and here the answer is
  // "Done".
  const deleteIntoDone = async (name: string) => {
    await choose(button(page, `Menu of ${name}`), 'Delete');
    await page.locator('#MoveCategory').selectOption('Done');
    await button(page, 'Move & Delete').click();
  };
  const refused: string[] = [];
  await page.route('**/examplesboard*/api**', route => {
    const method = route.request().method();
    // Reading still reaches the server, while any other method is noted and refused. push returns
    // the new length, which is at least 1, so the part after && does run.
    return method === 'GET' ? route.fallback() : refused.push(method) && route.fulfill({ status: 403, json: { message: 'Not today.' } });
  });

  await choose(button(card(page, 'Order name tags'), 'Move Order name tags'), 'Move to Top');
  await isRefused('Not today.');
  await choose(button(card(page, 'Order name tags'), 'Move Order name tags'), 'Move to: Repairs');
  await isRefused('Not today.');
  await choose(button(card(page, 'Order name tags'), 'Options Order name tags'), 'Delete');
  await button(page, 'Yes').click();
  await isRefused('Not today.');
  const newIdea = page.getByLabel('Add an item to Ideas');
  await enter(newIdea, 'Kites on the roof');
  await isRefused('Not today.');
  // The list drops the refused card, but the field keeps the typed title for another try. It is
  // emptied by hand before the next step.
  await expect(newIdea).toHaveValue('Kites on the roof');
  await newIdea.fill('');
  await choose(button(page, 'Menu of Ideas'), 'Rename');
  await enter(page.getByRole('textbox', { name: 'Column name' }), 'Dreams');
  await isRefused('Something wrong with saving this category');
  await deleteIntoDone('Ideas');
  await isRefused('Not today.');
  // In order: move to top, move to Repairs, delete the card, add a card, rename the column, move
  // the cards out of "Ideas". That last PUT was refused, so no DELETE for the column may follow
  // it.
  expect(refused, 'a column is not deleted while its cards are in it').toEqual(['PUT', 'PUT', 'DELETE', 'POST', 'PUT', 'PUT']);

  const editNameTags = () => choose(button(card(page, 'Order name tags'), 'Options Order name tags'), 'Edit');
  await editNameTags();
  await page.getByLabel('Notes').fill('With a clip');
  // Leaving the field is what sends the notes, so the refusal appears while the dialog is still
  // open.
  await page.getByLabel('Notes').press('Tab');
  await expect(page.getByText('Not today.')).toBeVisible();
  await button(page, 'Close').click();

  // From here the server answers again. The dialog was closed with refused notes in it, and
  // opening it once more has to show them as unsaved, not drop them.
  await page.unrouteAll();
  await editNameTags();
  await expect(page.getByText('This is not saved yet.')).toBeVisible();
  await button(page, 'Try again').click();
  await expect(page.getByText('This is not saved yet.')).toBeHidden();
  await page.getByLabel('Title').dblclick();
  await enter(page.getByLabel('Title'), 'Order lanyards');
  await page.getByLabel('Notes').fill('Two hundred');
  // Closed straight after typing, without leaving the field first. The last lines of this test
  // check that these notes were saved all the same.
  await button(page, 'Close').click();

  // A colleague deletes one card, and adds another.
  const request = await site.as('staff@example.com');
  await request('DELETE', '/feature/examples/examplesboardcard/api/7');
  // The open page still counts the card that was just deleted. The first attempt brings it up to
  // date, so that card disappears, and the second one puts the lanyards on top.
  await choose(button(card(page, 'Order lanyards'), 'Move Order lanyards'), 'Move to Top');
  await expect(card(page, 'Print 212 welcome cards')).toHaveCount(0);
  await choose(button(card(page, 'Order lanyards'), 'Move Order lanyards'), 'Move to Top');
  await expect(titlesIn(page, 'To do').first()).toHaveText('Order lanyards');
  await settled(page);
  // The page does not learn of this card before "To do" is deleted. It must be carried along to
  // "Done" and not be lost with its column.
  await request('POST', '/feature/examples/examplesboardcard/api', { title: 'Order pens', column_id: 2, order: 9 });

  const deleted = page.waitForResponse(response => response.request().method() === 'DELETE');
  await deleteIntoDone('To do');
  // Without this wait the reload could come before the column is deleted. After it, the seven
  // cards are what the server holds, not what the page assumed.
  await deleted;
  await page.reload();
  await expect(titlesIn(page, 'Done')).toHaveCount(7);
  await expect(titlesIn(page, 'Done').last()).toHaveText('Order pens');

  await button(page, 'Add a column').click();
  const made = page.waitForResponse(response => response.request().method() === 'POST');
  await enter(page.locator('#BoardTileCategoryName'), 'Dropped');
  // The id comes from the server's answer to the page's own request. With it a card can be put
  // into the new column while the page still shows that column as empty.
  const { id: column_id } = await (await made).json();
  await request('POST', '/feature/examples/examplesboardcard/api', { title: 'Hire a piano', column_id, order: 1 });
  await choose(button(page, 'Menu of Dropped'), 'Delete');
  // Plain "Delete", not "Move & Delete", because the page believes there is nothing to move. The
  // server knows better, so the column stays and its card appears.
  await button(page, 'Delete').click();
  await expect(message(page)).toContainText('This column is not empty any more.');
  await expect(titlesIn(page, 'Dropped')).toHaveText('Hire a piano');
  await choose(button(card(page, 'Order lanyards'), 'Options Order lanyards'), 'Edit');
  // The page was reloaded since these notes were typed, so the value can only come from what was
  // saved.
  await expect(page.getByLabel('Notes')).toHaveValue('Two hundred');
});

test('boards are sorted, archived and deleted', async ({ portal, site }) => {
  const quiz = unique('Quiz');
  const ask = await site.as('admin@example.com');
  const [a, b] = ['A', 'B'].map(letter => `${quiz} ${letter}`) as [string, string];
  // B is made before A, so the ascending order expected below cannot come about merely from the
  // order of creation.
  for (const name of [b, a]) await ask('POST', '/admin/examples/examplesboard/api', { name });
  const page = await portal('staff@example.com', '/examples/board');
  const names = page.locator('.board-name');
  // Narrows the list to the two boards of this test, so boards from elsewhere cannot disturb the
  // exact lists below. It also shows that capitals make no difference.
  await page.getByPlaceholder('Search...').fill(quiz.toUpperCase());
  for (const [order, ...sorted] of [
    ['ascending', a, b],
    ['descending', b, a],
  ]) {
    // One click per round: the first sorts A before B, the second turns the same column round.
    await button(page, 'Name').click();
    await expect(page.locator('th').first()).toHaveAttribute('aria-sort', order!);
    await expect(names).toHaveText(sorted);
  }
  await choose(button(page, `Menu of ${a}`), 'Archive Board');
  await expect(names).toHaveText([b]);
  await choose(button(page, `Menu of ${b}`), 'Delete Board');
  await button(page, 'Yes').click();
  await expect(message(page)).toContainText('The board has been deleted.');
  await button(page, 'Show Archived Boards').click();
  await expect(names).toHaveText([`${a} Archived`]);
});

/**
 * Walks from the room to the payment step and changes the cart on the way. It leaves 176.00 due,
 * the sum that the checks after it reckon with, so it needs a cart in its starting state.
 */
async function goToPayment(page: Page) {
  await page.getByLabel('Room').first().fill('A204');
  await button(page, 'Next').click();
  await expect(page.getByRole('status').filter({ hasText: '5 in the cart' })).toBeAttached(); // Of four kinds.
  await page.getByLabel('Quantity of Bath towel').fill('3');
  await page.getByLabel('Remove Desk lamp').check();
  await button(page, 'Next').click(); // As "Checkout" does, it takes the changes along.
  await expect(page.locator('.due')).toContainText('176.00');
}

async function createAddress(page: Page, address: string) {
  await button(page, 'Create').click();
  await page.locator('[name=address]').fill(address);
  await button(page, 'Update Address').click();
}

test('cart, address, promotion code and a card, through the wizard', async ({ portal, site }) => {
  const page = await portal('corporate@example.com', '/examples/checkout');
  // Gathers the address and body of the page's requests and what it writes to the console, from
  // before the cart to the end. The last line searches all of it for the card number.
  const sent: string[] = [];
  page.on('request', request => sent.push(request.url() + request.postData()));
  page.on('console', line => sent.push(line.text()));
  await goToPayment(page);
  await button(page, 'Next').click();
  await expect(message(page)).toContainText('Please pay first.');

  // Refuses the address once. "Update" then opens the form again, and it can be sent without
  // typing the address a second time.
  await page.route('**/corememberaddress/api', route => route.fulfill({ status: 422, json: { message: 'We do not go there.' } }), {
    times: 1,
  });
  await createAddress(page, '12 Pier Road');
  await expect(message(page)).toContainText('We do not go there.');
  await expect(page.getByText('Please create or select an address to continue')).toHaveCount(2);
  await button(page, 'Update').click();
  await button(page, 'Update Address').click();
  await expect(message(page)).toContainText('The address has been saved');

  await enter(page.getByPlaceholder('Code'), 'FREE');
  await expect(message(page)).toContainText('This code is not valid.');
  await enter(page.getByPlaceholder('Code'), 'WELCOME10');
  // A tenth off: 176.00 less 17.60 is 158.40.
  await expect(page.locator('.due')).toContainText('158.40');
  await expect(page.getByRole('columnheader', { name: 'Discount' })).toBeVisible();
  await expect(page.locator('summary')).toHaveText(['IntegraPay', 'PayPal', 'BankTransfer', 'eWAY', 'Adyen']);

  const form = page.locator('#PaymentIntegrapay');
  await button(form, 'Pay Now').click();
  await expect(form).toContainText('Please check your credit card details');
  await fillCard(form);
  const onAnotherDevice = await site.as('corporate@example.com');
  // The same customer changes a quantity elsewhere while the page still shows 158.40. Paying must
  // then stop and show the new sum: 160.20 is 178.00 less a tenth. Only the next press, made with
  // that sum in view, pays.
  await onAnotherDevice('PUT', '/custom/examples/move_in_pack', { quantities: [{ id: 1, quantity: 2 }] });
  await button(form, 'Pay Now').click();
  await expect(message(page)).toContainText('The order has changed, so nothing was paid.');
  await expect(page.locator('.due')).toContainText('160.20');
  await button(form, 'Pay Now').click();
  await expect(page.getByText('Your pack for room A204')).toBeVisible();
  expect(sent.join()).not.toContain(cardNumber);
});

/**
 * Declared after the test that reads it, which works because test bodies run only once the whole
 * module has been loaded.
 */
const cardNumber = '4000123456789010';

async function fillCard(form: Locator) {
  await form.getByPlaceholder('Card Holders Name').fill('Mia Reed');
  await form.getByPlaceholder('Card Number').fill(cardNumber);
  await form.getByPlaceholder('Card CVN').fill('123');
  await form.getByRole('combobox').first().selectOption('AUG');
  // Chosen by position, the fourth entry, so the test does not depend on what the entries say.
  await form.getByRole('combobox').last().selectOption({ index: 3 });
}

test('paying at a provider: cancelled, confirmed on the way back, posted with a card, and signed', async ({ portal }) => {
  const page = await portal('staff@example.com', '/examples/checkout');
  const open = (name: string) => page.locator('summary').getByText(name).click();
  // For the second and third order. The address made during the first one is picked from the list
  // instead of being created again.
  const startAgain = async () => {
    await button(page, 'Start again').click();
    await goToPayment(page);
    await page.getByRole('combobox', { name: 'Addresses' }).selectOption('1 Quay Street');
  };
  await goToPayment(page);
  await createAddress(page, '1 Quay Street');
  // Cancelling must lead back to a page where PayPal can be chosen once more. Only the second
  // round confirms, after which PayPal is the one method left and "Pay Now" completes the order.
  for (const answer of ['Cancel', 'Pay']) {
    await open('PayPal');
    await button(page, 'Checkout').click();
    await button(page, answer).click();
  }
  await expect(page.locator('summary')).toHaveText(['PayPal']);
  await button(page, 'Pay Now').click();
  await expect(page.getByText('You chose PayPal')).toBeVisible();

  await startAgain();
  await open('eWAY');
  await fillCard(page.locator('#PaymentEway'));
  await button(page.locator('#PaymentEway'), 'Pay Now').click();
  // This is the button that comes after the form's own "Pay Now", and the exact match keeps the
  // two apart.
  await button(page, 'Pay').click();
  await expect(page.getByText('You chose eWAY')).toBeVisible();

  await startAgain();
  await open('Adyen');
  // The signature has to be in its field before "Next" is pressed, or the form could leave without
  // it.
  await expect(page.locator('[name=merchantSig]')).not.toHaveValue('');
  await button(page, 'Next').click();
  await expect(page.getByRole('heading', { name: 'Adyen: 176.00' })).toBeVisible();
});

test('a scan returns the card, and says when it fails', async ({ portal }) => {
  const page = await portal('staff@example.com', '/examples/card-scan');
  // Both uploads have the same name and the same four bytes. Only the type differs, so it alone
  // makes the difference between the failure and the result.
  const pick = (mimeType: string) =>
    page.getByLabel('Choose a picture').setInputFiles({ name: 'card', mimeType, buffer: Buffer.from('card') });
  await pick('text/plain');
  await expect(message(page)).toContainText('The card could not be read.');
  await pick('image/png');
  await expect(page.getByText('Tallow Bay Linen')).toBeVisible();
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a finger drags a card', async ({ app }) => {
    const page = await app('resident@example.com', 'examples_board_tile/1');
    await expect(titlesIn(page, 'Ideas').first()).toHaveAttribute('aria-roledescription', 'draggable');
    const [from, to] = [await middleOf(titlesIn(page, 'Ideas').nth(2)), await middleOf(titlesIn(page, 'Ideas').nth(1))];
    // Playwright's own touchscreen only taps, so the finger's way is sent through the DevTools
    // protocol, which ties this test to Chromium.
    const session = await page.context().newCDPSession(page);
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [from] });
    // The finger rests until the card is lifted. Moving sooner could be taken for scrolling.
    await expect(page.locator('[data-dnd-dragging]')).toBeAttached();
    // First 20 pixels up from the start, then just below the second card, then onto its middle.
    for (const y of [from.y - 20, to.y + 10, to.y])
      await session.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: to.x, y }] });
    await expect(titlesIn(page, 'Ideas').nth(1)).toContainText('A buddy');
    const saved = page.waitForResponse(response => response.request().method() === 'PUT');
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    // The answer is the list in its new order. Index 1 is the second place, which the server
    // counts as order 2.
    expect((await (await saved).json())[1]).toMatchObject({ title: 'A buddy for everybody under 18', order: 2 });
  });

  test('the super wizard holds back at a guard, and keeps its place in the address', async ({ app }) => {
    const page = await app('resident@example.com', 'examples_moving_out_tile');
    const slide = page.locator('.veska-superwizard-slides');
    await button(page, 'Next').click();
    await expect(slide).toContainText('Reason is required');
    await slide.getByRole('combobox').selectOption('My course has ended');
    await button(page, 'Next').click();
    // The address counts steps from 0, so step/1 is the second slide. Going back in the browser
    // must return to the first with its answer still there.
    await expect(page).toHaveURL(/step\/1$/);
    await page.goBack();
    await expect(slide.getByRole('combobox')).toHaveValue('My course has ended');
    await button(page, 'Next').click();
    await slide.getByRole('textbox').fill('3 Hill Road');
    await button(page, 'Next').click();
    await expect(page).toHaveURL(/step\/2$/);
    await page.reload();
    // Opened afresh from step/2, the wizard stands on the third of four slides and not at the
    // beginning.
    await expect(page.getByText('3 of 4')).toBeVisible();
    await button(page, 'Next').click();
    await button(page, 'Finish').click();
    await expect(slide).toContainText('Please confirm this to go on');
    await slide.getByRole('checkbox').check();
    await button(page, 'Finish').click();
    await expect(slide).toHaveText('All done.');
    // Once finished, there is no way back into the answers.
    await expect(button(page, 'Previous')).toHaveCount(0);
  });
});
