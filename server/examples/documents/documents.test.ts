/*
 * Checks who may make, read and change submissions about a room change, through requests to a test
 * server. Each test seeds its own document and room changes, signs in as the resident and compares
 * statuses or the stored row. Rows are put in directly where the resident could not or should not
 * be the one who made them.
 */
import { expect, test } from 'vitest';
import { seedDocument } from '../../core/documents';
import { serverForTest } from '../../testing';

test("nobody puts a document with somebody else's room change", async () => {
  const { seed, as, request } = serverForTest();
  const { content_area_id } = seedDocument(seed, { name: 'Check-in', entity_name: 'RoomChange' }, []);
  const { member } = as('resident@example.com')!;
  // One change belongs to the resident and the other to a fresh member, in the order of the
  // expected 200 and 403.
  const changes = [member, seed.insert('Core.Member', {})].map(member_id => seed.insert('Examples.RoomChange', { name: 'Up', member_id }));
  const answers = changes.map(entity_id => request('POST', '/feature/core/coresubmission/api', { content_area_id, entity_id }));
  expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([200, 403]);
});

test("a resident reads what staff have answered about their room change, and neither changes it nor answers in another's name", async () => {
  const { seed, as, request, server } = serverForTest();
  const { content_area_id } = seedDocument(seed, { name: 'Check-in', entity_name: 'RoomChange' }, []);
  const { member, user } = as('resident@example.com')!;
  const entity_id = seed.insert('Examples.RoomChange', { name: 'Up', member_id: member });
  const about = { content_area_id, entity_id, finished: 1 };
  // The next id up is enough to make the submission somebody else's.
  const theirs = seed.insert('Core.Submission', { ...about, user_id: user + 1 });
  const address = `/feature/core/coresubmission/api/${theirs}`;
  // The requests run one after another, so the submission is read before anyone tries to change or
  // delete it.
  const statuses = [await request('GET', address), await request('PUT', address, { score: 9 }), await request('DELETE', address)];
  expect(statuses.map(({ status }) => status)).toEqual([200, 403, 403]);
  // The request names no user, yet the stored row must carry the resident's id.
  const { id } = (await request('POST', '/feature/core/coresubmission/api', about)).body;
  expect(server.records('Core.Submission').get(id).user_id).toBe(user);
});

test('what was answered about a room change stays readable when its document gets its kind, and then another version', async () => {
  const { seed, as, request } = serverForTest();
  const { id, content_area_id } = seedDocument(seed, { name: 'Check-in' }, []);
  const { member } = as('resident@example.com')!;
  const entity_id = seed.insert('Examples.RoomChange', { name: 'Up', member_id: member });
  const submission = seed.insert('Core.Submission', { content_area_id, entity_id });
  // Gives the document a kind and a new content area in one go, while the submission still points
  // to the old area. Access must therefore follow the document through its versions.
  seed.save('Core.Document', { entity_name: 'RoomChange', content_area_id: seed.save('Core.ContentArea', {}).id }, id);
  expect((await request('GET', `/feature/core/coresubmission/api/${submission}`)).status).toBe(200);
});
