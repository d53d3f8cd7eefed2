/*
 * Sends shoulder taps, welfare questions, posts and events to a resident, and checks both what the
 * phone shows and what the server has stored. The `resident` fixture makes a person and a property
 * for the test, and `openApp` signs them in and waits until notifications can reach them. Messages
 * then come from the outbox, in a second page of the same browser, or from calls of the property's
 * admin. `resident.stored` reads the outcome back. Routes that change the start of the app have to
 * be laid before `openApp` is called.
 */
import type { Page } from '@playwright/test';
import { comeBack, enlargeText, expect, holdRequest, phone, press, test as base, type Site } from './fixtures';
import { api, newHouse } from './house';
import { logIn } from './login';

/** Somebody who is late, at a property of their own, so that nothing sent here reaches another journey's resident. */
async function newResident(site: Site) {
  // The admin that comes with the house is used for reading the resident back and for publishing,
  // so the page under test need not be signed in as staff.
  const { id: property, admin, admit } = await newHouse(site);
  const { email, id } = await admit({ status: 'Late' });
  return {
    email,
    id,
    property,
    admin,
    // A function, so that it reads afresh at each call and can be handed to `expect.poll`. The two
    // expanded lists come back under names with an underscore in front, such as
    // `_notification_logs`.
    stored: () => admin('GET', `${api('student', id)}?expand=cyclical_welfare_responses|notification_logs`),
  };
}

/**
 * `openApp` is handed over as a function and not run beforehand, so that a test can lay routes,
 * resize the window or enlarge the text first.
 */
const test = base.extend<{ resident: Awaited<ReturnType<typeof newResident>>; openApp(): Promise<void> }>({
  ...phone,
  // Made anew for each test that asks for it, so the lists of answers and logs start out empty and
  // can be compared whole.
  resident: async ({ site }, use) => use(await newResident(site)),

  /** Ends when notifications reach the app. */
  openApp: ({ app, page, resident }, use) =>
    use(async () => {
      // Starts listening together with the app. If the app were awaited first, the answer could
      // have come and gone, and the wait would run out.
      await Promise.all([page.waitForResponse(/registerPushEndpoint/), app(resident.email)]);
    }),
});

async function sendFromOutbox(page: Page, to: string, check: string) {
  // A page of its own keeps the app open meanwhile. Routes laid with `page.route` do not touch it,
  // so what a test breaks in the app leaves the outbox working.
  const outbox = await page.context().newPage();
  await outbox.goto('/outbox');
  await outbox.getByLabel('Resident', { exact: true }).selectOption(to);
  // Sending loads the page anew. Closing it before that could cut the request off.
  await Promise.all([outbox.waitForEvent('load'), press(outbox, check)]);
  await outbox.close();
}

test('shoulder taps are answered with a call for help that fails once, and with "I am fine"', async ({ page, resident, openApp }) => {
  await openApp();
  await sendFromOutbox(page, resident.email, 'Shoulder tap');
  const question = page.getByRole('dialog', { name: 'Are you all right?' });
  // Nobody has answered yet: that the tap was received and shown is recorded by itself.
  // `toMatchObject` ignores fields that are not named but compares the length of a list, so there
  // is exactly one log.
  await expect.poll(resident.stored).toMatchObject({ virtual_shoulder_tap_ack: 1, _notification_logs: [{ received: 1 }] });

  // Fails one request and then steps aside, so that the second press of the same button gets
  // through.
  await page.route(`**${api('student', resident.id)}`, route => route.abort(), { times: 1 });
  await press(page, 'I need help');
  await expect(question).toContainText('Your answer was not sent.');
  await press(page, 'I need help');
  await expect(question).toBeHidden();
  // Read once and without polling, because the question may close only after the server has taken
  // the answer.
  expect(await resident.stored()).toMatchObject({ status: 'Welfare Alert', virtual_shoulder_tap_response: 1 });

  await sendFromOutbox(page, resident.email, 'Shoulder tap');
  await press(page, 'I am fine');
  await expect(page.getByText('Your answer “I am fine” has been sent.')).toBeVisible();
  // The welfare alert is closed. That they are late is the staff's to close.
  expect(await resident.stored()).toMatchObject({ status: 'Late', virtual_shoulder_tap_time: null, virtual_shoulder_tap_ack: 0 });

  // Undo brings the question back, and the other answer can be given. The status then goes from
  // "Late" to "Welfare Alert" again.
  await press(page, 'Undo');
  await press(page, 'I need help');
  await expect(question).toBeHidden();
  expect(await resident.stored()).toMatchObject({ status: 'Welfare Alert' });
});

test('whose phone is full signs in all the same, and is heard', async ({ app, page, resident }) => {
  // Runs before the scripts of the page at each load, so the app finds no room from its first line
  // on.
  await page.addInitScript(() => {
    localStorage.clear();
    // The key counts towards the limit too: 5 × 2^20 is 5,242,880 characters, less 4 for "full"
    // leaves 5,242,876 for the value. Clearing first makes the sum come out exactly.
    localStorage.setItem('full', 'x'.repeat(5 * 2 ** 20 - 4)); // All that a browser gives a site.
  });
  await app(null, 'corvanta_login_tile');
  await press(page, 'skip tour');
  // Waits for the registration as `openApp` does, which can't be used here because the sign-in
  // itself is under test.
  await Promise.all([page.waitForResponse(/registerPushEndpoint/), logIn(page, resident.email)]);
  await sendFromOutbox(page, resident.email, 'Shoulder tap');
  await press(page, 'I need help');
  await expect(page.getByText('Your call for help has been sent')).toBeVisible();
  expect(await resident.stored()).toMatchObject({ status: 'Welfare Alert' });
});

test('an update that is demanded waits for a question that is on its way, and for the call of whoever leaves it', async ({
  page,
  resident,
  openApp,
}) => {
  // Takes the real answer and raises the version in each entry, so that the app demands an update.
  // Passing `response` along keeps the status and headers.
  await page.route('**/coreplugin/api*', async route => {
    const response = await route.fetch();
    const plugins: object[] = await response.json();
    await route.fulfill({ response, json: plugins.map(plugin => ({ ...plugin, model_version: 99 })) });
  });
  await openApp();
  await expect(page.getByRole('dialog', { name: 'Update Required' })).toBeVisible();
  // The question needs its words before it can be shown. Holding them makes the moment in which
  // the update is accepted while a tap is on its way.
  const words = holdRequest(page, /corvantaalertsettings/);
  await sendFromOutbox(page, resident.email, 'Shoulder tap');
  const asking = await words;
  await press(page, 'OK');
  await asking.continue();
  // The tap counts as shown although "OK" was pressed before its words came, so the update has
  // waited for it.
  await expect.poll(resident.stored).toMatchObject({ virtual_shoulder_tap_ack: 1 });

  const call = holdRequest(page, `**${api('student', resident.id)}*`);
  await page.getByRole('button', { name: 'I need help' }).click({ trial: true }); // Before it takes a press, it can't be left either.
  // To leave the question is to call for help: Escape sends the request that is held here, and the
  // last line of the test finds "Welfare Alert".
  await page.keyboard.press('Escape');
  const calling = await call;
  // Gives an update that does not wait the time to break the call off. The sign-in form below
  // shows that it goes ahead once the call is through.
  await page.waitForTimeout(1500); // Longer than the app waits between two looks.
  await calling.continue();
  await expect(page.getByLabel('Password')).toBeVisible();
  expect(await resident.stored()).toMatchObject({ status: 'Welfare Alert', virtual_shoulder_tap_response: 1 });
});

test('a shoulder tap is asked in the words that staff have given it by now, also one that stands', async ({ page, resident, openApp }) => {
  await openApp();
  const texts = { welfare_check_header: 'Are you outside?', welfare_check_confirm_button_text: 'I am outside' };
  // The id is kept because the second half of the test changes this same record.
  const { id } = await resident.admin('POST', api('alertsettings'), { property_id: resident.property, ...texts });
  await sendFromOutbox(page, resident.email, 'Shoulder tap');
  await expect(page.getByRole('dialog', { name: 'Are you outside?' })).toBeVisible();

  const newTexts = { welfare_check_header: 'Are you at the gate?', welfare_check_confirm_button_text: 'I am at the gate' };
  // The first tap is left unanswered, so its question still stands when the words change. The next
  // tap has to put the new ones in its place.
  await resident.admin('PUT', api('alertsettings', id), newTexts);
  await sendFromOutbox(page, resident.email, 'Shoulder tap');
  await expect(page.getByRole('dialog', { name: 'Are you at the gate?' })).toBeVisible();
  await press(page, 'I am at the gate');
  await expect(page.getByText('Your answer “I am at the gate” has been sent.')).toBeVisible();
});

test('every answer can be seen with text of twice the size, on a small phone and on one that lies on its side', async ({
  page,
  resident,
  openApp,
}) => {
  await enlargeText(page);
  await page.setViewportSize({ width: 320, height: 640 });
  await openApp();
  await sendFromOutbox(page, resident.email, 'Welfare question');
  // A ratio of 1 asks for the whole button. The check does not scroll, so a button that is cut off
  // or lies below the edge fails it.
  const inSight = async (...names: string[]) => {
    for (const name of names) await expect(page.getByRole('button', { name })).toBeInViewport({ ratio: 1 });
  };
  await inSight('Good', 'Neutral', 'Poor');

  // Turns the phone while the same question is open, so the layout has to adapt without being
  // opened again.
  await page.setViewportSize({ width: 844, height: 390 });
  await inSight('Good', 'Neutral', 'Poor');
  await press(page, 'Good');
  await press(page, 'Dismiss');
  await sendFromOutbox(page, resident.email, 'Shoulder tap');
  await inSight('I am fine', 'I need help');
});

test('a shoulder tap that comes before the resident is known waits for them, but for no list', async ({ page, resident, openApp }) => {
  // The lists of events and regions fail for the whole test. A question that waited for either
  // would not appear.
  await page.route(/corvanta(event|region)\/api/, route => route.fulfill({ status: 503 }));
  // The `!` tells TypeScript that the function is set before its use: a promise runs its executor
  // at once, which the compiler does not take into account.
  let letThrough!: () => void;
  const held = new Promise<void>(resolve => {
    letThrough = resolve;
  });
  await page.route('**/corvantastudent/api/0?*', route => held.then(() => route.continue()));
  await openApp();
  // The script of the question is fetched once the tap has arrived. Without this wait, the check
  // that no dialog is shown could pass simply for being early.
  await Promise.all([page.waitForResponse(/shoulder-tap.*\.js/), sendFromOutbox(page, resident.email, 'Shoulder tap')]);
  await expect(page.getByRole('dialog')).toBeHidden();
  letThrough();
  await expect(page.getByRole('dialog', { name: 'Are you all right?' })).toBeVisible();
});

test('whose session has ended before they see a shoulder tap, or under it, is asked once they have signed in again', async ({
  page,
  resident,
  openApp,
}) => {
  const endSession = () =>
    page.evaluate(() => {
      // A token has three parts between dots, and the middle one is read. An `exp` of 1 is one
      // second after the start of 1970, so it has long expired.
      localStorage['VESKA.jwtToken'] = `.${btoa('{"exp":1}')}.`;
      // Without a refresh token that the server accepts, the session can't be renewed quietly, and
      // the resident has to sign in.
      localStorage['VESKA.refreshToken'] = 'too old';
    });
  const question = page.getByRole('dialog', { name: 'Are you all right?' });
  await openApp();
  await endSession();
  // One message of an event stream: a `data:` line, ended by an empty one. The route below hands
  // it out once, so the question can't come from a second delivery.
  const body = `data: ${JSON.stringify({ additionalData: { trigger: 'shoulderTap' } })}\n\n`;
  await page.route('**/push/messages?*', route => route.fulfill({ contentType: 'text/event-stream', body }), { times: 1 });
  // The app starts with its session already over and receives the tap nonetheless. It has to keep
  // it through the notice and the sign-in.
  await Promise.all([page.waitForResponse(/shoulder-tap.*\.js/), page.reload()]);
  await press(page, 'OK');
  await logIn(page, resident.email);
  await expect(question).toBeVisible();

  // Now the question is already on the screen when the session ends, and it has to come back after
  // the sign-in.
  await endSession();
  await comeBack(page); // Whatever is asked for next tells of it.
  await press(page, 'OK');
  await logIn(page, resident.email);
  await expect(question).toBeVisible();
});

test('a welfare question is answered, and one that came while the app was closed is asked at its start', async ({
  page,
  resident,
  openApp,
}) => {
  await openApp();
  await sendFromOutbox(page, resident.email, 'Welfare question');
  await press(page, 'Good');
  await expect(page.getByRole('dialog')).toContainText('Thanks for responding!');
  await press(page, 'Dismiss');

  // Leaves the app without signing out, so the next start finds the session and has only the
  // missed question to make up for.
  await page.goto('about:blank');
  await sendFromOutbox(page, resident.email, 'Welfare question');
  await page.goto('/app/');
  await press(page, 'Poor');
  // Both answers are kept in the order they were given, and the question that came while the app
  // was closed counts as received as well.
  await expect.poll(resident.stored).toMatchObject({
    _cyclical_welfare_responses: [{ response: 'Good' }, { response: 'Poor' }],
    _notification_logs: [{ received: 1 }, { received: 1 }],
  });
});

test('a published post and a published event are pushed, and their notifications open them', async ({ page, resident, openApp }) => {
  // A post that came before this request would be shown as a missed one, and count as read.
  const asksForMissed = page.waitForResponse(
    response => response.url().endsWith('/get_recent_alert') && response.request().postData()!.includes('PostNotification'),
  );
  // Both are awaited, so that what is published next arrives as a push to a running app.
  await Promise.all([asksForMissed, openApp()]);
  // Borrows the picture of a post that exists, which spares an upload.
  const [{ feature_image }] = await resident.admin('GET', `${api('post')}?limit=1`);
  const published = { feature_image, propertys: [resident.property], is_published: 1 };

  await resident.admin('POST', api('post'), {
    ...published,
    title: 'Lift out of order',
    details: 'Take the stairs.',
    push_to_mobile_os: 1,
  });
  await expect(page.getByRole('link', { name: 'Notices' })).toContainText('1');
  await press(page, 'View');
  await expect(page.getByRole('dialog', { name: 'Lift out of order' })).toContainText('Take the stairs.');
  await press(page, 'Close');

  await page.getByRole('link', { name: 'Events' }).click();
  // Waits for the board before the event exists, so that its list is already out of date when the
  // event is published.
  await expect(page.getByRole('heading', { name: 'Event board' })).toBeAttached();
  // Next year keeps the event ahead on whatever day this runs: in 2030 it would start on
  // 2031-03-05 at 19:00.
  const nextYear = new Date().getFullYear() + 1;
  const when = { start: `${nextYear}-03-05 19:00:00`, end: `${nextYear}-03-05 21:00:00` };
  const { id } = await resident.admin('POST', api('event'), { ...published, ...when, name: 'Midnight pancakes' });
  await press(page, 'View');
  await expect(page).toHaveURL(new RegExp(`#corvanta_student_stream_tile/${id}$`));
  await expect(page.getByRole('heading', { name: 'Midnight pancakes' }).first()).toBeVisible();
  await press(page, 'Close');
  await expect(page.getByRole('heading', { name: 'Event board' })).toBeAttached();
  await expect(page.getByRole('heading', { name: 'Midnight pancakes' })).toBeVisible(); // The board had been fetched before.

  // Starts from another page this time, so that the event is opened from outside its board.
  await page.getByRole('link', { name: 'Notices' }).click();
  await resident.admin('POST', api('event'), { ...published, ...when, name: 'Midnight waffles' });
  await press(page, 'View');
  await press(page, 'Get Tickets');
  // The tickets lie in a dialog over the event. It is closed first, within its own bounds, and
  // then the event beneath it.
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await press(page, 'Close');
  // A closed event must not remain as a step ahead in the history, where this would open it again.
  await page.goForward(); // Nothing lies ahead.
  await page.getByRole('link', { name: 'Explore' }).click();
  await expect(page.getByRole('banner')).toContainText('Home');
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Event board' })).toBeAttached(); // Not the event that was closed.
});

test('a post that came while the app was closed is shown at its next start, and one more joins it', async ({ page, resident, openApp }) => {
  const [{ feature_image }] = await resident.admin('GET', `${api('post')}?limit=1`);
  const publish = (title: string) =>
    resident.admin('POST', api('post'), { title, feature_image, propertys: [resident.property], is_published: 1, push_to_mobile_os: 1 });
  await openApp();
  await page.goto('about:blank');
  // Published while no app is running, so it has to be found at the next start.
  await publish('No water until noon');
  // Looking for something on the page counts as a touch, after which nobody is led away.
  await Promise.all([page.waitForResponse(/set_notification_received/), page.goto('/app/')]);
  // The post is opened without a tap on anything, as the app leads there by itself after such a
  // start.
  await expect(page.getByRole('heading', { name: 'No water until noon' })).toBeInViewport();

  await publish('The water is back');
  await expect(page.getByRole('heading', { name: 'The water is back' })).toBeVisible();
  // The whole text is compared, so a count after the word would fail: both posts were seen and are
  // not announced as unread.
  await expect(page.getByRole('link', { name: 'Notices' })).toHaveText('Notices');
});

test('a post that came in the background and was not tapped is told once the app is back in front', async ({
  context,
  page,
  resident,
  openApp,
}) => {
  // The phone does not hand it over.
  await page.route('**/push/messages*', route => route.fulfill({ contentType: 'text/event-stream', body: '\n' }));
  await openApp();
  // Moves away from where posts are shown, so that the new one has to be announced with "View".
  await press(page, 'Personal details');
  await context.setOffline(true);
  const [{ feature_image }] = await resident.admin('GET', `${api('post')}?limit=1`);
  const post = { title: 'No water on Friday', feature_image, propertys: [resident.property], is_published: 1, push_to_mobile_os: 1 };
  await resident.admin('POST', api('post'), post);
  await comeBack(page); // Before its network is back.
  await context.setOffline(false);
  // The first requests after the browser has said that it is online may still fail. The app then asks when somebody comes back once more.
  const view = page.getByRole('button', { name: 'View', exact: true });
  // Waits up to ten seconds and, if nothing has come, returns to the app once more. The click then
  // waits by itself for the button.
  await view.waitFor({ timeout: 10_000 }).catch(() => comeBack(page));
  await view.click();
  await expect(page.getByRole('heading', { name: 'No water on Friday' })).toBeInViewport();
});
