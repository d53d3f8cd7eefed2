/*
 * Follows notifications from the save or request that causes them to the push in the outbox and
 * the entry in the resident's log. The tests cover welfare checks, posts and events that are
 * published at once or on a date, the marking of entries as received, and a resident's call for
 * help. Most start from firmWithPhones, whose helpers list the pushes and call the routes as
 * whoever is signed in at that moment, so a change of person with as() affects the requests after
 * it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { recordOf } from '../../../src/lib/data';
import { at } from '../seed/clock';
import { firmForTest, logins, type Role } from '../testing/small-firm';

const log = '/custom/corvanta/corvantanotificationlog';
const question = 'CyclicalwelfarenotificationShell';

/** Mia and Noah, who lives elsewhere, have the app; so has Priya of the staff. */
async function firmWithPhones(role: Role) {
  const firm = firmForTest(role);
  const { site } = firm;
  // Each phone is registered while its owner is signed in, with the email as its token; that is
  // why the pushes below are addressed to emails.
  for (const email of [logins.resident, 'noah@example.org', logins.staff]) {
    await site.request('GET', `/custom/core/core/registerPushEndpoint/${site.as(email)!.member}?token=${email}`);
  }
  // The loop leaves the last phone's owner signed in, so the role asked for has to be taken up
  // again.
  firm.as(role);
  return {
    ...firm,
    // The list is turned round so that tests can expect the pushes in the order they were sent.
    pushed: () =>
      site.server.outbox
        .list({ kind: 'push' })
        .map(({ to, subject, data }) => [to, data!.trigger, subject])
        .reverse(),
    // Answers the HTTP status alone, which is enough to tell a check that was sent from one that
    // was refused.
    check: async (trigger: string, to = logins.resident) => (await site.request('POST', '/outbox/welfare', { to, trigger })).status,
    ask: (call: string, alert_type: string, student_id = firm.near.Student) =>
      site.request('POST', `${log}/${call}`, { student_id, alert_type }),
  };
}

test('a welfare question is pushed and logged, and counts as missed until it is marked received', async () => {
  const { check, ask, pushed, stored, near } = await firmWithPhones('resident');
  expect((await ask('get_recent_alert', question)).body).toEqual({});
  await check('cyclicalWelfare');
  expect(stored('Property', near.Property).cyclical_welfare_check_last_run).toBeTruthy(); // Else nobody could export the answers.
  expect(pushed()).toEqual([[logins.resident, 'cyclicalWelfare', 'How are you feeling?']]);

  // Marking another type as received must leave the question open.
  await ask('set_notification_received', 'PostNotification');
  expect((await ask('get_recent_alert', question)).body).toMatchObject({ CorvantaNotificationLog: { type: question, received: 0 } });
  await ask('set_notification_received', question);
  expect((await ask('get_recent_alert', question)).body).toMatchObject({ CorvantaNotificationLog: { received: 1 } });
});

test.each([question, 'PostNotification', 'ShoulderTap'])(
  'a %s that the phone was off for stays missed when the next ones arrive',
  async type => {
    const { add, ask, near, list, save } = await firmWithPhones('resident');
    // One entry is a week old and two share the same moment yesterday, so only those two lie
    // within a minute of the newest.
    for (const created of [at(-7, '10:00'), at(-1, '10:00'), at(-1, '10:00')])
      add('NotificationLog', { student_id: near.Student, type, created });
    // A shoulder tap is acknowledged by saving the resident, the other types through the log's own
    // route. That is called twice, as by two phones, and the second call must not reach back to
    // the entry of last week.
    if (type === 'ShoulderTap') await save('Student', { id: near.Student, virtual_shoulder_tap_ack: 1 });
    else for (const _phone of [1, 2]) await ask('set_notification_received', type);
    const logs = await list('NotificationLog', `type=${type}&sort=id`);
    // Only the last three entries are the ones added above; sorting by id keeps them in that
    // order.
    expect(logs.slice(-3).map(({ received }) => received)).toEqual([0, 1, 1]);
  },
);

test("the log is nobody's but its resident's", async () => {
  const { ask, as, far } = await firmWithPhones('resident');
  for (const call of ['get_recent_alert', 'set_notification_received']) {
    as('resident');
    // A resident who asks about somebody else and a member of staff both get 403; a visitor, who
    // is not signed in, gets 401.
    expect((await ask(call, question, far.Student)).status).toBe(403);
    as('staff');
    expect((await ask(call, question)).status).toBe(403);
    as('visitor');
    expect((await ask(call, question)).status).toBe(401);
  }
});

test('welfare checks go to residents only, and no question to one who is left out of them', async () => {
  const { check, pushed, site, near } = await firmWithPhones('visitor');
  site.server.records('Corvanta.Student').save({ cyclical_welfare_notifications_disabled: 1 }, near.Student);
  // In order: staff are not residents, Mia is left out of the welfare questions, and “other” is no
  // known trigger.
  expect([await check('shoulderTap', logins.staff), await check('cyclicalWelfare'), await check('other')]).toEqual([422, 409, 422]);
  expect(pushed()).toEqual([]);
});

test('a post reaches its residents when it is published, also again after it was withdrawn, but not when it is changed', async () => {
  const { save, pushed, near, feature_image, as, ask } = await firmWithPhones('staff');
  const { id } = (await save('Post', { title: 'Lift', feature_image, propertys: [near.Property], push_to_mobile_os: 1 })).body;
  expect(pushed()).toEqual([]);
  // Two of the five steps push. The first publishes “Lift”; the new title finds the post already
  // announced; the withdrawal and the title “Stairs” leave it hidden; publishing it again clears
  // the announced mark and sends “Stairs”.
  const steps = [{ is_published: 1 }, { is_published: 1, title: 'Lifts' }, { is_published: 0 }, { title: 'Stairs' }, { is_published: 1 }];
  for (const step of steps) await save('Post', { id, ...step });
  expect(pushed()).toEqual(['Lift', 'Stairs'].map(title => [logins.resident, `trigger:app:post:${id}`, title]));
  as('resident');
  expect((await ask('get_recent_alert', 'PostNotification')).body).toMatchObject({ CorvantaNotificationLog: { received: 0 } });
});

test('the reminder of an event also reaches who holds a ticket and lives elsewhere, but no message to others who go does', async () => {
  const { add, save, pushed, near, far, feature_image, site, idsOf } = await firmWithPhones('staff');
  // Noah lives in another house, so his ticket is the only thing that ties him to this event's
  // reminder.
  add('StudentEvent', { event_id: near.Event, student_id: far.Student, status: 'PAID' });
  const about = { event_id: near.Event, feature_image, push_to_mobile_os: 1, is_published: 1 };
  const reminder = (await save('Post', { ...about, title: 'Upcoming Event: Film' })).body.id;
  // This post names a single resident, and ticket holders are added only for posts that name
  // houses.
  const message = (await save('Post', { ...about, title: 'Your seat', students: [near.Student] })).body.id;
  expect(pushed().map(([to, , title]) => [to, title])).toEqual([
    [logins.resident, 'Upcoming Event: Film'],
    ['noah@example.org', 'Upcoming Event: Film'],
    [logins.resident, 'Your seat'],
  ]);
  // What Noah can read in the app has to agree with what was pushed to him: the reminder, but not
  // the message for Mia.
  site.as('noah@example.org');
  const read = await idsOf('Post', 'student_session_posts=1');
  expect([reminder, message].map(id => read.includes(id))).toEqual([true, false]);
});

test('nothing is sent to residents who have no app', async () => {
  const { save, near, feature_image, site, list } = firmForTest('staff');
  await save('Post', { title: 'Lift', feature_image, propertys: [near.Property], push_to_mobile_os: 1, is_published: 1 });
  // The log is written before the push and whether or not there is a phone, so one entry stands
  // although the outbox is empty.
  expect(await list('NotificationLog', 'CorvantaNotificationLog_type=PostNotification')).toHaveLength(1);
  expect(site.server.outbox.list({ kind: 'push' })).toEqual([]);
});

// Each row gives the values added to a published post for Noah and the pushes expected from it. A
// push for the app alone carries just a trigger, so its subject is undefined. An end_date counts
// only while is_scheduled is 1, which is why the last post still goes out and the one before it
// does not.
test.each([
  ['for one resident, in the app only', { push_to_mobile_app: 1 }, [['noah@example.org', expect.stringMatching(/post:\d+$/), undefined]]],
  ['that asks for no notification', {}, []],
  ['of the library', { push_to_mobile_os: 1, is_library: 1 }, []],
  ['that is over', { push_to_mobile_os: 1, is_scheduled: 1, schedule_date: at(-2), end_date: at(-1) }, []],
  [
    'with old dates that are switched off',
    { push_to_mobile_app: 1, end_date: at(-1) },
    [['noah@example.org', expect.anything(), undefined]],
  ],
])('a published post %s', async (_, values, expected) => {
  const { save, pushed, far, feature_image } = await firmWithPhones('corporate');
  expect(
    (await save('Post', { title: 'Parcel', feature_image, students: [far.Student], is_published: 1, ...values })).body.id,
  ).toBeTruthy();
  expect(pushed()).toEqual(expected);
});

test('scheduled posts and events go out when their time has come, and a post that was withdrawn stays so until it is scheduled anew', async () => {
  const { save, pushed, near, feature_image, site, stored } = await firmWithPhones('staff');
  const aimed = { feature_image, propertys: [near.Property] };
  // Both the post and the event wait for tomorrow, so the first run must send nothing.
  const post = (await save('Post', { ...aimed, title: 'Lift', push_to_mobile_os: 1, is_scheduled: 1, schedule_date: at(1) })).body.id;
  const published = { is_published: 1, schedule_publish: 1, publish_date: at(1) };
  const event = (await save('Event', { ...aimed, ...published, name: 'Quiz', start: at(5), end: at(6) })).body.id;
  site.server.runScheduled();
  expect(pushed()).toEqual([]);

  // Only Date is faked, so real timers go on working for the requests. The clock now stands a day
  // after both were due.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(at(2)) });
  onTestFinished(() => void vi.useRealTimers());
  site.server.runScheduled();
  // The withdrawal is saved on day 2, after the schedule_date of day 1, and the post has been
  // announced already; so the next run does not take it up again.
  site.server.records('Corvanta.Post').save({ is_published: 0 }, post);
  site.server.runScheduled();
  expect(pushed()).toEqual([
    [logins.resident, `trigger:app:post:${post}`, 'Lift'],
    [logins.resident, `trigger:app:event:${event}`, 'Quiz'],
  ]);
  expect(stored('Post', post).is_published).toBe(0);

  // Each round gives the new day of the post and the number of pushes so far, starting from the
  // two above. On day 2 the post is set to day 3 and goes out on day 4; then it is set to day 5
  // and goes out on day 6, although it was still published.
  for (const [day, pushes] of [
    [3, 3],
    [5, 4],
  ] as const) {
    site.server.records('Corvanta.Post').save({ schedule_date: at(day) }, post);
    vi.setSystemTime(new Date(at(day + 1)));
    // The second run finds nothing new to send; otherwise the post would be pushed again with each
    // run.
    for (const _ of ['in time', 'a minute later']) site.server.runScheduled();
    expect(stored('Post', post).is_published).toBe(1);
    expect(pushed()).toHaveLength(pushes);
  }
});

test('a call for help counts, also where staff close the former one while it is on its way; a change of name brings none back', async () => {
  const { near, site, stored } = await firmWithPhones('resident');
  const id = near.Student;
  const help = { status: 'Welfare Alert', virtual_shoulder_tap_response: 1 } as const;
  const closed = { status: 'Ok', recent_status_time: at(1), virtual_shoulder_tap_ack: 0, virtual_shoulder_tap_time: null };
  // Stands for staff: it saves on the server directly, past the record that the resident's app
  // holds.
  const close = () => site.server.records('Corvanta.Student').save(closed, id);

  await recordOf('Corvanta.Student', { id }).save(help);
  // Runs when the body of the save is ready but not yet sent, and passes it on unchanged, so the
  // closing reaches the server just before the new call for help.
  function closeFirst(body: object) {
    close();
    return body;
  }
  await recordOf('Corvanta.Student', { id }).save(help, { amend: closeFirst });
  // The second call has the same values as the first, yet it must still be stored over the closed
  // state.
  expect(stored('Student', id).status).toBe('Welfare Alert');

  close();
  // The resident is fetched after the closing, and only the name of the related member is changed;
  // saving that must leave the status at “Ok”.
  const resident = await recordOf('Corvanta.Student', { id }).fetch({ expand: ['member_id'] });
  resident.related('member_id')!.set({ firstname: 'Mimi' });
  await resident.save();
  expect(stored('Student', id, 'member_id')).toMatchObject({ status: 'Ok', _member_id: { firstname: 'Mimi' } });
});
