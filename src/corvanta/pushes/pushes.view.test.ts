/*
 * Plays the server by hand for a resident's welfare questions, calls for help and notices, and
 * checks what the page shows and what is sent. A test starts a handler without awaiting it,
 * presses buttons, and answers or drops the requests in the order in which they leave; the
 * handler's promise settles after that. Requests are counted from zero within a test, so one
 * request more or fewer in the handlers shifts the positions after it. `shared` holds the
 * signed-in person, posts and events, and `initialiseGlobals` puts a new one in its place, which
 * to an open question is a sign-out.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { takesPresses } from '../../gallery/testing';
import { defaultTile } from '../../lib/config';
import { Aborted, connect, recordOf, vent } from '../../lib/data';
import { openLine } from '../../lib/data/testing/line';
import { timestampOf } from '../../lib/entity';
import { SNS } from '../../lib/session/push';
import { setUser } from '../../lib/session/session';
import { addressHistory } from '../../lib/shell';
import { dialog, dismissDialogs, hideMessage, showMessage } from '../../lib/views';
import { device } from '../../platform/device';
import { followPerson, initialiseGlobals, shared } from '../state';
import { followPushes } from '.';
import { receiveAlert } from './missed';
import { inAppEventNotification, inAppPostNotification, readNoticesAgain } from './notices';
import { shoulderTap } from './shoulder-tap';
import { cyclicalWelfareNotification } from './welfare-question';

let line: ReturnType<typeof openLine>;
const press = (name: string) => page.getByRole('button', { name }).click();
/**
 * Queries the page at each call and gives a snapshot, so a count taken before a dialog closes does
 * not change afterwards.
 */
const dialogs = () => document.querySelectorAll('dialog');

beforeEach(() => {
  line = openLine();
  // Room 4 and the alert are what the phone believes. `saveAfter` answers with room 5 and "Ok", so
  // a save that carries room 5 was built on the record just read, not on this one.
  initialiseGlobals().currentUser = recordOf('Corvanta.Student', { id: 7, status: 'Welfare Alert', room_number: '4' });
});

afterEach(() => {
  // Comes before the dialogs are dismissed: with the same `shared` still in place, `ask` would
  // take the closing for a question left unanswered and send a welfare alert.
  initialiseGlobals();
  dismissDialogs();
  for (const { drop } of line.calls) drop(); // What is read next would wait for an answer that is on its way.
  hideMessage();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("other notifications go on to the usual handler, and the phone is told that the product's are handled", async () => {
  // Set before `followPushes`, so that the spy is the handler that other notifications are passed
  // on to. It does nothing itself, so the dialog awaited below cannot come from it.
  const usual = vi.spyOn(SNS, 'onNotification').mockReturnValue();
  SNS.Push = { finish: vi.fn(), unregister: vi.fn() };
  followPushes();
  for (const trigger of ['trigger:app:sync', undefined, 'sendPossibleMissedPushNotification']) {
    SNS.onNotification({ message: 'Open the app', additionalData: { trigger } });
  }
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Open the app');
  // Of the three triggers, the first two go on to the usual handler. The third is the product's
  // own: it shows the dialog and accounts for the one `finish`.
  expect(usual).toHaveBeenCalledTimes(2);
  expect(SNS.Push.finish).toHaveBeenCalledOnce();
});

/** Answers the request for the present record, and gives the save that follows it. */
async function saveAfter(position: number) {
  // One save takes two positions, the read at `position` and the write after it. An
  // acknowledgement thus takes 0 and 1, and the answer after it 2 and 3, unless one of them fails.
  (await line.call(position)).answer({ id: 7, status: 'Ok', room_number: '5', member_id: 3, _member_id: { id: 3, firstname: 'Mia' } });
  return line.call(position + 1);
}

test('a call for help follows its acknowledgement, lies over the present record, and stays on screen until it has arrived', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] }); // On a busy machine the acknowledgement would be given up before the press.
  const asked = shoulderTap();
  // Returns at once, since this resident is in `beingAsked` already. If it asked a second time,
  // this line would wait for an answer that nobody gives.
  await shoulderTap();
  const acknowledgement = await saveAfter(0);
  await press('I need help');
  // Still two requests after the press: the acknowledgement has left, so aborting its reading no
  // longer ends it, and `send` waits for it. Overtaking it would let the acknowledgement arrive
  // last and open the check again.
  expect([acknowledgement.json, line.calls.length]).toMatchObject([{ status: 'Ok', virtual_shoulder_tap_ack: 1 }, 2]);
  // The failed acknowledgement is caught and logged in `shoulderTap`, so the answer goes ahead
  // with its own read at position 2. Dropping that read is what puts the failure into the dialog.
  acknowledgement.drop();
  (await line.call(2)).drop();
  vi.useRealTimers();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your answer was not sent.');

  await press('I need help');
  await expect.element(page.getByRole('status')).toHaveTextContent('Your answer is being sent.'); // A slow line may take half a minute.
  const call = await saveAfter(3);
  call.answer({ id: 7 });
  await asked;
  const help = { virtual_shoulder_tap_response: 1, status: 'Welfare Alert', recent_status_time: expect.any(String) };
  // The call for help is the fresh record with the new status over it: room and member come from
  // the answer to the read at position 3.
  expect(call.json).toMatchObject({ ...help, room_number: '5', _member_id: { id: 3 } });
  expect(dialogs()).toHaveLength(0);
});

// `before` counts the requests that precede the given-up one. At 0, the press aborts the
// acknowledgement's read at 0, and the answer reads at 1 and saves at 2. At 1, the
// acknowledgement's save at 1 hangs until its five seconds are over, and the answer reads at 2 and
// saves at 3.
test.each([
  ['an acknowledgement that has not left', 0, 0],
  ['one that hangs', 1, 5000],
])('a call for help does not wait for %s, and where it hangs itself, it is said not to be sent', async (_, before, patience) => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const asked = shoulderTap();
  if (before) await saveAfter(0);
  await press('I need help');
  await vi.advanceTimersByTimeAsync(patience);
  const hanging = await saveAfter(before + 1);
  expect(hanging.json).toMatchObject({ status: 'Welfare Alert' });
  // Long enough for the answer's own wait to run out. The dialog stays open with the failure in
  // it, so the same button serves for the second try, which reads at `before + 3`.
  await vi.advanceTimersByTimeAsync(30_000);
  vi.useRealTimers();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your answer was not sent. The server could not be reached.');
  expect(hanging.signal?.aborted).toBe(true); // Arriving late, "I am fine" would close a call that was made since.
  await press('I need help');
  const call = await saveAfter(before + 3);
  expect(call.json).toMatchObject({ status: 'Welfare Alert' });
  call.answer({ id: 7 });
  await asked;
});

test('pictures that are on their way give their connections to a call for help, and come after it', async () => {
  // A lazy picture that is hidden does not begin to load, so it stays unfinished for the whole
  // test. `loading` is assigned before `src`, since setting `src` first would start the request.
  const picture = Object.assign(new Image(), { loading: 'lazy', src: '/slow.png', hidden: true });
  document.body.append(picture);
  onTestFinished(() => picture.remove());
  void shoulderTap();
  (await saveAfter(0)).answer({ id: 7 });
  await press('I need help');
  const call = await saveAfter(2);
  // Checked while the call for help is still unanswered; the address comes back once that request
  // is over.
  expect(picture.src).toBe('');
  call.answer({ id: 7 });
  await expect.poll(() => picture.src).toContain('/slow.png');
});

test('where a property has stored a blank for a text, the question keeps its own words', async () => {
  // A single space is truthy in JavaScript, so a plain `||` would put a blank title and a blank
  // button on the screen.
  shared.alertMessages.add({ welfare_check_header: ' ', welfare_check_request_assistance_button_text: ' ' });
  void shoulderTap();
  await expect.element(page.getByRole('dialog', { name: 'Are you all right?' })).toHaveTextContent('I need help');
});

/**
 * The flags are texts here, as a server may send them, so a comparison with the number 1 alone
 * would miss a call for help.
 */
const called = { virtual_shoulder_tap_ack: '1', virtual_shoulder_tap_response: '1' };
const kept = { virtual_shoulder_tap_response: '1' };
test.each([
  ['closes an alert that their silence has raised', {}, {}, 'Thank you.'],
  ['does so at a server that keeps their last answer', kept, { recent_status_time: '01-01-2027 10:00:00' }, 'Thank you.'],
  ['does so there after staff have signed them in, which ended their last call', { status: 'Ok', ...called }, {}, 'Thank you.'],
  ['leaves it to staff to close that they are late', {}, { status: 'Late' }, 'Thank you.'],
  ['leaves a call for help that they make on another phone meanwhile', {}, called, 'Your call for help'],
  ['leaves one that they had made there before this phone asked', { status: 'Welfare Alert', ...called }, {}, 'Your call for help'],
  ['leaves one also at a server that keeps their last answer', kept, called, 'Your call for help'],
])('"I am fine" %s', async (_, before, since, said) => {
  void shoulderTap();
  const acknowledgement = await line.saveOver({ id: 7, ...before });
  acknowledgement.answer({ id: 7 });
  await press('I am fine');
  // Builds on what the acknowledgement has just stored. `since` is spread last, so for the late
  // resident "Late" replaces "Welfare Alert".
  (await line.call(2)).answer({ ...(acknowledgement.json as object), status: 'Welfare Alert', ...since });
  if (said === 'Thank you.') (await line.call(3)).answer({ id: 7 });
  await expect.element(page.getByRole('status')).toHaveTextContent(said);
  // Positions 0 to 2 are the acknowledgement's read and save and the answer's read. With thanks
  // exactly one save follows, and for the late resident it keeps "Late" instead of "Ok"; with a
  // call for help found, nothing is written at all.
  expect(line.calls.slice(3).map(({ json }) => json)).toMatchObject(said === 'Thank you.' ? [{ status: 'Ok', ...since }] : []);
});

test('whoever calls for help while their session hangs in being renewed reads that nobody was told', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // The headers are never ready, so no request gets as far as the line. Only the patience of the
  // save itself can end the wait.
  connect({ session: { origin: () => '', headers: () => new Promise(() => {}) } });
  void shoulderTap();
  await press('I need help');
  // Covers the five seconds that an acknowledgement may take and the half minute of the answer
  // after it.
  await vi.advanceTimersByTimeAsync(35_000);
  vi.useRealTimers();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your answer was not sent. The server could not be reached.');
});

test('a tap that a welfare question comes in front of does not answer it', async () => {
  void shoulderTap();
  // `shoulderTap` puts the dialog up before its first `await`, so the button can be looked up at
  // once, within the half second in which the question takes no press.
  const help = page.getByRole('button', { name: 'I need help' }).element();
  expect(takesPresses(help)).toBe(false);
  await expect.poll(() => takesPresses(help)).toBe(true);
});

test('a shoulder tap that is left unanswered raises an alert; one that a sign-out closes says whom to call', async () => {
  // Only the date stands still, while timers go on. However slow the machine is, the first Escape
  // therefore comes 0 ms after the question.
  vi.useFakeTimers({ toFake: ['Date'] });
  void shoulderTap();
  (await saveAfter(0)).answer({ id: 7 });
  // The space presses nothing, as the focus is on the message and not on a button. Escape closes
  // the dialog, but 0 ms is less than the 500 of `unread`, so `ask` puts the question up again
  // without sending anything.
  await userEvent.keyboard(' {Escape}'); // Meant for what stood there before.
  expect([dialogs().length, line.calls.length]).toEqual([1, 2]);
  // Exactly 500 ms is no longer less than `unread`, so this Escape counts as leaving the question,
  // and the alert is raised by the read at 2 and the save at 3.
  vi.setSystemTime(Date.now() + 500);
  await userEvent.keyboard('{Escape}');
  const raised = await saveAfter(2);
  expect(raised.json).toMatchObject({ status: 'Welfare Alert' });
  raised.answer({ id: 7 });
  await expect.element(page.getByRole('alert')).toHaveTextContent('Please call them'); // They have called for nothing.

  initialiseGlobals().currentUser = recordOf('Corvanta.Student', { id: 7 });
  const asked = shoulderTap();
  (await saveAfter(4)).answer({ id: 7 });
  // New globals first, then the dialogs, as at a sign-out. `ask` sees another `shared` and shows
  // whom to call; the six requests are three reads and three saves, none of them for this closing.
  initialiseGlobals();
  dismissDialogs();
  await asked;
  await expect.element(page.getByRole('alert')).toHaveTextContent('If you need help, please call the team at your property.');
  expect(line.calls).toHaveLength(6);
});

test('whoever calls for help once their session has ended reads at the login that nobody was told', async () => {
  const asked = shoulderTap();
  (await saveAfter(0)).answer({ id: 7 });
  // `Aborted` is what makes `notSent` speak of the ended session; another error would get the text
  // for a failed connection.
  const headers = () => Promise.reject(new Aborted());
  connect({ session: { origin: () => '', headers } });
  await press('I need help');
  await expect.element(page.getByRole('alert')).toHaveTextContent('You are no longer signed in.');
  initialiseGlobals();
  dismissDialogs();
  await asked;
  // `ask` prefers the failure that stood in the dialog to the bare sign-out text, so the resident
  // still learns that their call did not go out.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your answer was not sent. You are no longer signed in.');
});

test('whoever tries again after they were signed out reads whom to call', async () => {
  const asked = shoulderTap();
  (await saveAfter(0)).answer({ id: 7 });
  await press('I need help');
  (await line.call(2)).drop();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your answer was not sent.');
  // Leaving the dialog after a failed press does not withdraw the answer: `ask` sends the chosen
  // one again, which is the read at position 3. Its failure moves the message out of the dialog,
  // with "Try again" beside it.
  await userEvent.keyboard('{Escape}');
  (await line.call(3)).drop();
  await asked;
  // The message outlasts the session. Its button compares the `shared` it was made with to the
  // present one, and says whom to call instead of asking somebody else.
  initialiseGlobals();
  await press('Try again');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your answer was not sent. You are no longer signed in.');
});

test('staff are neither asked nor looked up in the log', async () => {
  // The id stays 7, so the kind of record alone tells staff from a resident. The welfare question
  // is even forced here, and is still not asked.
  shared.currentUser = recordOf('Corvanta.PelbrookStaff', { id: 7 });
  await Promise.all([shoulderTap(), cyclicalWelfareNotification(true), receiveAlert('PostNotification')]);
  expect([line.calls.length, dialogs().length]).toEqual([0, 0]);
});

test('a welfare question within a minute of the last is dropped, unless it is forced; any other takes the place of one that stands', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 0 });
  const shown = new Set<Element>();
  // The minute runs from the last question shown. At 10 s it is dropped, at 61 s it is shown, at
  // 62 s it is forced. At 121 s only 59 s have passed since the forced one, so it is dropped:
  // forcing starts the minute anew.
  const counts = [[0], [10], [61], [62, 1], [121]].map(([seconds, force]) => {
    vi.setSystemTime(seconds! * 1000);
    void cyclicalWelfareNotification(!!force);
    // Collects the topmost dialog as an element. A dropped question leaves the old element there
    // and the size unchanged, while a replacement counts even though just one question stands.
    return shown.add([...dialogs()].at(-1)!).size;
  });
  expect(counts).toEqual([1, 1, 2, 3, 3]);

  await press('Poor');
  (await line.call(3)).answer({ id: 1 });
  await press('Dismiss');
  await expect.poll(() => dialogs().length).toBe(0);
  expect(line.calls).toHaveLength(4); // Three that were shown, and one answer.
});

test.each([
  ['Talk', 'https://example.org/', [['https://example.org/']]],
  ['Dismiss', 'https://example.org/', []],
  ['Talk', 'www.example.org/help', [['https://www.example.org/help']]],
  ['Talk', '13 11 14', [['tel:131114']]],
  ['Talk', 'javascript:alert(1)', []],
])('the reply follows the stored answer; "%s" with the link %s', async (button, link, opened) => {
  const openApp = vi.spyOn(device, 'openApp').mockResolvedValue(true);
  shared.alertMessages.add({ cyclical_welfare_poor_confirm_text: 'Talk', cyclical_welfare_poor_confirm_link: link });
  const asked = cyclicalWelfareNotification();
  await press('Poor');
  expect((await line.call(1)).json).toMatchObject({ student_id: 7, response: 'Poor' });
  // Looked at between the request and its answer: thanks shown now would be untrue if the line
  // dropped.
  expect(document.body).not.toHaveTextContent('Thanks');
  line.calls[1]!.answer({ id: 1 });
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Thanks for responding! Have a great week!');
  await press(button);
  if (button === 'Talk' && !opened.length) {
    await expect.element(page.getByRole('dialog')).toHaveTextContent('This link cannot be opened.');
    // The refusal is a dialog of its own; `asked` would stay pending behind it.
    await press('OK');
  }
  await asked;
  expect(openApp.mock.calls).toEqual(opened);
});

test('leaving the question after a failed answer tries that answer once more, thanks nobody when it fails, and offers the question again', async () => {
  const asked = cyclicalWelfareNotification();
  await press('Poor');
  // The answer at position 1 is still on its way when the question is left. Its failure leads to
  // the second try at 2, and the failure of that one to the message.
  await userEvent.keyboard('{Escape}');
  (await line.call(1)).drop();
  expect((await line.call(2)).json).toMatchObject({ response: 'Poor' });
  line.calls[2]!.drop();
  await asked;
  await expect.element(page.getByRole('alert')).toHaveTextContent('Your answer was not sent.');
  expect(dialogs()).toHaveLength(0);

  await press('Try again');
  await press('Poor');
  expect((await line.call(4)).json).toEqual(line.calls[1]!.json); // With the same `cid`, since the server may have it already.
  // Two bodies without a `cid` would be equal as well, so its presence is checked on its own.
  expect(line.calls[1]!.json).toMatchObject({ student_id: 7, response: 'Poor', cid: expect.any(String) });
});

// Leading somebody away needs all three at once: the start tile, a page that nobody has touched,
// and no open dialog. Each later row breaks one of these, and the post is then offered behind
// "View".
test.each([
  ['an untouched start', '', false, false, true],
  ['a start that somebody has touched', '', true, false, false],
  ['a notification that started the app', '', false, true, false],
  ['an event that was opened by its address', 'corvanta_student_stream_tile/4', false, false, false],
])('a missed post takes the resident from %s: %s, %s, %s, %s', async (_, route, hasBegun, isReading, isLedAway) => {
  if (isReading) dialog({ message: 'The lift stands still.', showClose: true });
  const goto = vi.fn();
  vent.on('trigger:menu:gotoRoute', goto);
  addressHistory.visit(route || defaultTile());
  shared.currentPosts.reset([{ id: 4 }]);
  // The browser keeps this true once the page has been pressed, and earlier tests press it, so the
  // real value would depend on the order of the tests.
  vi.spyOn(navigator.userActivation, 'hasBeenActive', 'get').mockReturnValue(hasBegun);
  const replayed = receiveAlert('PostNotification');
  (await line.call(0)).answer({ CorvantaNotificationLog: { received: 0, created: timestampOf() } });
  (await line.call(1)).answer({});
  await replayed;
  expect(goto).toHaveBeenCalledTimes(isLedAway ? 1 : 0);
  if (!isLedAway) await press('View');
  // Holds for both ways: led there at once and not a second time, or by pressing "View".
  expect(goto).toHaveBeenCalledExactlyOnceWith('corvanta_student_stream_tile/posts/newest');
  vent.off('trigger:menu:gotoRoute', goto);
});

test('a missed post is told of also where the posts come after the app has begun', async () => {
  // Leaves first and takes position 0, so the look into the log is at 1. The pause below lets the
  // log's answer be handled while the posts are still out.
  void shared.currentPosts.fetch();
  const replayed = receiveAlert('PostNotification');
  (await line.call(1)).answer({ CorvantaNotificationLog: { received: 0, created: timestampOf() } });
  await new Promise(done => setTimeout(done, 50));
  line.calls[0]!.answer([{ id: 4 }]);
  (await line.call(2)).answer({});
  await replayed;
  await expect.element(page.getByRole('button', { name: 'View' })).toBeVisible();
});

test('a missed post that an alarm keeps off the screen has not been received', async () => {
  shared.currentPosts.reset([{ id: 4 }]);
  showMessage('alert', 'Fire', 0);
  const replayed = receiveAlert('PostNotification');
  (await line.call(0)).answer({ CorvantaNotificationLog: { received: 0, created: timestampOf() } });
  await replayed;
  // The look into the log is the one request; no second one marks the post as received.
  expect(line.calls).toHaveLength(1);
});

test('whoever comes back after weeks is not led to posts when all of them are over, and has not received them', async () => {
  const goto = vi.fn();
  vent.on('trigger:menu:gotoRoute', goto);
  addressHistory.visit(defaultTile());
  vi.spyOn(navigator.userActivation, 'hasBeenActive', 'get').mockReturnValue(false);
  // The post is still in the list but ended long ago. The address and the untouched page are those
  // of the row that is led away, so they cannot be what holds it back here.
  shared.currentPosts.reset([{ id: 4, is_scheduled: 1, schedule_date: '2021-03-05 08:00:00', end_date: '2021-03-05 20:00:00' }]);
  const replayed = receiveAlert('PostNotification');
  (await line.call(0)).answer({ CorvantaNotificationLog: { received: 0, created: '2021-03-05 08:00:00' } });
  await replayed;
  expect(goto).not.toHaveBeenCalled();
  expect(line.calls).toHaveLength(1);
  vent.off('trigger:menu:gotoRoute', goto);
});

// Each row fails one condition: the first is fresh but received, the second was not received but
// is two days old.
test.each([
  ['received', { received: 1, created: timestampOf() }],
  ['old', { received: 0, created: timestampOf(new Date(Date.now() - 2 * 86_400_000)) }],
])('a question that is %s is not replayed', async (_, CorvantaNotificationLog) => {
  const replayed = receiveAlert('CyclicalwelfarenotificationShell');
  (await line.call(0)).answer({ CorvantaNotificationLog });
  await replayed;
  expect(dialogs()).toHaveLength(0);
});

test.each([' ', 'T'])('a question of today that did not arrive is asked, whatever stands between day and time: "%s"', async between => {
  void receiveAlert('CyclicalwelfarenotificationShell');
  const created = timestampOf().replace(' ', between);
  // The text "0" is truthy, so taking `received` as it comes would count this question as
  // received.
  (await line.call(0)).answer({ CorvantaNotificationLog: { received: '0', created } });
  await expect.element(page.getByRole('button', { name: 'Poor' })).toBeVisible();
});

test.each([
  ['the app is back in front', () => document.dispatchEvent(new Event('visibilitychange'))],
  ['the network is back', () => window.dispatchEvent(new Event('online'))],
])('a question that was missed is asked when %s', async (_, comeBack) => {
  followPushes();
  comeBack();
  (await line.call(0)).answer({ CorvantaNotificationLog: { received: 0, created: timestampOf() } });
  await expect.element(page.getByRole('button', { name: 'Poor' })).toBeVisible();
});

test('a post joins the notice board once and is updated after that; an event only joins the notifications', async () => {
  // With nobody signed in, no mark of receipt follows a read. Each arrival takes one position,
  // where a resident's posts take two.
  shared.currentUser = undefined;
  const noticed = vi.fn();
  vent.on('trigger:notification:notice', noticed);
  const arrivals = [
    [inAppPostNotification, { type: 'alert', title: 'Lift' }],
    [inAppPostNotification, { type: 'alert', title: 'Lift works again' }],
    [inAppEventNotification, { name: 'Quiz' }],
  ] as const;
  for (const [position, [handle, values]] of arrivals.entries()) {
    const handled = handle('5');
    (await line.call(position)).answer({ id: 5, ...values });
    await handled;
  }
  await inAppPostNotification('');

  // The post and the event share the id 5 and yet stay apart, as the type counts too. The second
  // post changed the title of the first entry instead of adding another.
  expect(shared.notifications.entries).toMatchObject([
    { id: '5', type: 'Post', subType: 'alert', title: 'Lift works again' },
    { id: '5', type: 'Event', subType: 'Event', title: 'Quiz' },
  ]);
  // One entry on the notice board, one announcement of it, and three requests: the empty id at the
  // end asked for nothing.
  expect([shared.noticeNotifications.length, noticed.mock.calls.length, line.calls.length]).toEqual([1, 1, 3]);
});

test('notices take corrections, go with what was withdrawn, and stay while nobody can be asked', async () => {
  shared.currentUser = undefined;
  for (const id of [1, 2, 3, 4, 5]) {
    const handled = inAppPostNotification(String(id));
    (await line.call(id - 1)).answer({ id, type: 'notice', title: 'Jonas has died', is_published: id === 5 ? 0 : 1 });
    await handled;
  }
  // Reads the five again in order, at positions 5 to 9. The first is corrected; the second is gone
  // and the third withdrawn, so both leave; the fourth could not be asked about and stays. The
  // fifth was unpublished from the start, so nothing has changed and it stays too.
  const reading = readNoticesAgain();
  (await line.call(5)).answer({ id: 1, title: 'Elias has died', is_published: 1 });
  (await line.call(6)).answer({ message: 'Not found' }, { status: 404 });
  (await line.call(7)).answer({ id: 3, is_published: 0 });
  (await line.call(8)).drop();
  (await line.call(9)).answer({ id: 5, is_published: 0 }); // As it came.
  await reading;
  const left = [
    { id: '1', title: 'Elias has died' },
    { id: '4', title: 'Jonas has died' },
    { id: '5', title: 'Jonas has died' },
  ];
  expect(shared.notifications.entries).toMatchObject(left);
  expect(shared.noticeNotifications.entries).toMatchObject(left);
});

test('a notification about an event on the board brings its card up to date, and leaves the booking alone', async () => {
  shared.currentEvents.reset([{ id: 5, name: 'Quiz', attendance_status: 'GOING' }], { fromServer: true });
  const handled = inAppEventNotification('5');
  (await line.call(0)).answer({ id: 5, name: 'Quiz, at nine' });
  await handled;
  // The answer has no `attendance_status`. It must be merged into the card, as replacing the card
  // would lose the resident's booking.
  expect(shared.currentEvents.at(0)!.attributes).toMatchObject({ name: 'Quiz, at nine', attendance_status: 'GOING' });
});

test('an event that has just come out is on the board, too', async () => {
  const handled = inAppEventNotification('5');
  (await line.call(0)).answer({ id: 5, name: 'Quiz' });
  await handled;
  expect(shared.currentEvents.models.map(({ id }) => id)).toEqual([5]);
});

test("what has just been posted stands above the resident's other posts, also while these cannot be read anew", async () => {
  shared.currentPosts.reset([{ id: 4 }]);
  for (const [at, id] of [5, 6].entries()) {
    const handled = inAppPostNotification(String(id));
    (await line.call(2 * at)).answer({ id, title: 'Gas' });
    (await line.call(2 * at + 1)).answer({}); // It counts as received.
    await handled;
  }
  // Each new post goes to the top: 5 above 4, then 6 above both.
  expect(shared.currentPosts.models.map(({ id }) => id)).toEqual([6, 5, 4]);
});

test('an alarm stays on the screen until it is dismissed, whatever comes after it', async () => {
  const arrivals = [
    { title: 'Yoga', type: 'notice' },
    { title: 'Upcoming Event: Yoga', type: 'alert', event_id: 3 },
    { title: 'Fire', type: 'alert' },
    { title: 'Pizza', type: 'notice' },
  ];
  const shown: (string | undefined)[] = [];
  for (const [at, post] of arrivals.entries()) {
    const handled = inAppPostNotification(String(at + 1), { title: post.title, additionalData: { foreground: true } });
    (await line.call(2 * at)).answer({ id: at + 1, ...post });
    (await line.call(2 * at + 1)).answer({}); // It counts as received.
    await handled;
    await expect.poll(() => document.querySelector('.veska-message p')).not.toBeNull();
    const message = document.querySelector('.veska-message')!;
    shown.push(`${message.role}: ${message.querySelector('p')!.textContent}`);
  }
  // An alert that belongs to an event is shown as a mere status, so the next message may replace
  // it. "Fire" has no event and is a real alarm: "Pizza" arrives after it and does not take its
  // place.
  expect(shown).toEqual(['status: Yoga', 'status: Upcoming Event: Yoga', 'alert: Fire', 'alert: Fire']);
});

test('an event that was tapped in the tray opens at once, and its late answer takes nobody away from what they have opened since', async () => {
  const goto = vi.fn();
  vent.on('trigger:menu:gotoRoute', goto);
  const handled = inAppEventNotification('5', { title: 'Quiz', additionalData: { foreground: false } });
  const opened = [['corvanta_student_stream_tile/5']];
  // Checked without any `await` before it, so the event must open from the id alone. The same list
  // is compared after the answer, which must not add a second move.
  expect(goto.mock.calls).toEqual(opened);
  (await line.call(0)).answer({ id: 5, name: 'Quiz' });
  await handled;
  expect(goto.mock.calls).toEqual(opened);
  vent.off('trigger:menu:gotoRoute', goto);
});

// In the first row the tap arrives while nobody is signed in, is shown to 1, and must not come up
// for 2. In the second, 3 answers, is signed out under the thanks and comes back, and must not be
// asked again.
test.each([
  ['for whoever signs in first is not asked of the next', 'shoulderTap', undefined, 2],
  ['that is answered is not asked again where the session ends under the thanks', 'cyclicalWelfare', 3, 3],
])('a question %s', async (_, trigger, first, next) => {
  const signIn = (id?: number) => {
    setUser(id ? { id, _member: { id } } : undefined);
    followPerson();
    if (!id) return dismissDialogs();
    shared.currentUser = recordOf('Corvanta.Student', { id });
    vent.trigger('trigger:corvanta:person', shared);
  };
  onTestFinished(() => signIn());
  followPushes();
  signIn(first);
  SNS.onNotification({ additionalData: { trigger } });
  if (!first) signIn(1);
  // Found by its address, so that it does not matter how many requests signing in makes before it.
  const words = () => line.calls.find(({ address }) => address.includes('alertsettings'));
  await expect.poll(words).toBeDefined();
  words()!.answer([]);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  if (trigger === 'cyclicalWelfare') {
    await press('Good');
    await expect.poll(() => line.calls.at(-1)!.json).toMatchObject({ response: 'Good' });
    line.calls.at(-1)!.answer({ id: 1 });
    await expect.element(page.getByRole('dialog')).toHaveTextContent('Thanks');
  }
  signIn();
  // Lets requests that the sign-out may cause leave before they are counted, so that the list at
  // the end holds only what the next sign-in brings.
  await new Promise(done => setTimeout(done, 50));
  const asked = line.calls.length;
  signIn(next);
  await new Promise(done => setTimeout(done, 50));
  expect(line.calls.slice(asked).map(({ address }) => address)).toEqual([]);
});
