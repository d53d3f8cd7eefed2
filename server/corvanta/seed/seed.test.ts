/*
 * Checks the seeded world through the same server that the tests share: first its records
 * directly, then what three of its accounts see over requests. It holds the seeders to the names,
 * counts and order that the demonstration accounts depend on. Each of the later tests signs in
 * with as before its first request, and the server is closed after the last test.
 */
import { afterAll, expect, test } from 'vitest';
import { residentStatusEnum } from '../../../src/corvanta/values';
import { check } from '../../../src/lib/entity';
import { storedEntities } from '../../records';
import { testServer } from '../../testing';
import { addressOf } from '../testing/small-firm';

const { server, as, request } = testServer({ seed: 'world' });
afterAll(() => server.close());

/**
 * Returns the body as it comes: an array of rows, or a number when the query asks for a count.
 */
const list = async (name: string, query = '') => (await request('GET', `${addressOf(name)}?${query}`)).body;

test('every seeded record passes its own rules', () => {
  for (const entity of storedEntities().filter(({ featureName }) => featureName === 'Corvanta')) {
    // Gathers the errors of all rows instead of stopping at the first, so that a failure shows
    // every faulty record of the entity.
    const faults = server
      .records(entity.name)
      .list()
      .map(row => check(entity, row))
      .filter(errors => Object.keys(errors).length);
    expect(faults, entity.name).toEqual([]);
  }
});

test('no event has given out more tickets than it has', () => {
  expect(
    server
      .records('Corvanta.Event')
      .list()
      .filter(event => event.attendee_count > event.ticket_count),
  ).toEqual([]);
});

test('the seeded staff member looks after one portfolio and meets every status', async () => {
  as('staff@example.com');
  // The expected order is alphabetical, not that of the seeding. Banksia Court must be here
  // although seedStaff gives it another host, since the head of the portfolio manages it as well.
  expect((await list('Property')).map(({ name }: { name: string }) => name)).toEqual(['Banksia Court', 'Saltbush Terrace', 'Wattle House']);
  const statuses = new Set((await list('Student')).map(({ status }: { status: string }) => status));
  // Holds on every run because the known residents of seedResidents cover the rarer statuses;
  // random people alone might miss one.
  expect(statuses).toEqual(new Set([...Object.values(residentStatusEnum), 'Curfew Off']));
});

test('the seeded resident finds a board with every state of booking, notices and shared events', async () => {
  const { resident } = as('resident@example.com')!;
  const published =
    'CorvantaEvent_is_published=1&past_publish_date=1&CorvantaEvent_is_library=0&sort=start&expand=attendance_status|feature_image';
  const board = await list('Event', `${published}&recent=1&CorvantaEvent_property_id=${resident!.property}`);
  // Only the fields named are compared. The dumplings and the trivia are both full, with 16 and 30
  // attendees as in their ticket_count, but only the first keeps a waiting list.
  expect(board.slice(0, 4)).toMatchObject([
    { name: 'Rooftop film night', attendance_status: 'NOT_GOING', _feature_image: { name: 'film.svg' } },
    { name: 'Sunrise ocean swim', attendance_status: 'GOING' },
    { name: 'Dumplings for beginners', attendance_status: 'WAITLISTED', attendee_count: 16 },
    { name: 'Trivia at the long table', attendee_count: 30, has_waitlist: 0 },
  ]);
  const finished = `${published}&ended_last_60=1&CorvantaEvent_shared_on_mobile_app=1&CorvantaEvent_portfolio_id=${resident!.portfolio}`;
  expect((await list('Event', finished)).length).toBeGreaterThan(1);
  // The first text at the age of five minutes in the first house, where the offset is 0.
  expect((await list('Post', 'student_session_posts=1&ended_last_30=1&sort=modified&direction=DESC'))[0].title).toBe(
    'Fire alarm test at 10:00',
  );
});

test('the seeded corporate manager sees the whole firm', async () => {
  as('corporate@example.com');
  expect(await list('Property')).toHaveLength(12);
  // The houses have 2780 beds, of which at least 88 per cent are filled, so about 2440 students is
  // the least to expect.
  expect(await list('Student', 'action=count')).toBeGreaterThan(2000);
});
