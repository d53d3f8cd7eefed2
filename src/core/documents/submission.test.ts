/*
 * The tests run the client's own functions against a test server with seeded rows. They cover how
 * a person's submission is found and cached, and when documents may not be deleted.
 */
import { expect, test } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { setUser } from '../../lib/session/session';
import { refuseAnsweredDocuments } from './administration/submissions';
import { getDocumentSubmission } from './submission';
import { Model } from '../model';

test("a person's own submission comes with its answers, is kept until it is asked for afresh, and one that was deleted meanwhile begins anew", async () => {
  const site = serverForTest();
  const { user } = site.as('admin@example.com')!;
  setUser({ id: user });
  const [area, otherArea] = [site.seed.insert('Core.ContentArea', {}), site.seed.insert('Core.ContentArea', {})];
  // Somebody else's submission in the same area, which must not be taken for the user's own.
  site.seed.insert('Core.Submission', { content_area_id: area, user_id: site.seed.insert('Core.User', { email: 'somebody@example.com' }) });
  const stored = await new Model.Submission({ content_area_id: area, _submission_datas: [{ data: 'Yes' }] }).save();
  // The cache holds one area at a time, so asking for another first makes the next call load
  // afresh.
  expect((await getDocumentSubmission(otherArea)).isNew()).toBe(true);

  const found = await getDocumentSubmission(area);
  expect(found.id).toBe(stored.id);
  expect(found.related('submission_datas')!.at(0)!.get('data')).toBe('Yes');
  await stored.destroy();
  // The very same record comes back although the server has deleted it; only `force` notices.
  expect(await getDocumentSubmission(area)).toBe(found);
  expect((await getDocumentSubmission(area, { force: true })).isNew()).toBe(true);
});

test('a document with submissions stays, also those of a version that is no longer in use, and the client says so itself', async () => {
  const { seed, as } = serverForTest();
  as('admin@example.com');
  const [former, current] = [seed.insert('Core.ContentArea', {}), seed.insert('Core.ContentArea', {})];
  const id = seed.insert('Core.Document', { name: 'Check-in', content_area_id: current });
  // Two versions of one document, tied to it by `instance_id`. The submission below belongs to the
  // former one only, and still prevents deletion.
  for (const content_area_id of [former, current]) seed.insert('Core.Document', { name: 'Check-in', instance_id: id, content_area_id });
  await refuseAnsweredDocuments([new Model.Document({ id })]);
  seed.insert('Core.Submission', { content_area_id: former });
  await expect(refuseAnsweredDocuments([new Model.Document({ id })])).rejects.toThrow(
    'Check-in cannot be deleted while it has 1 submission.',
  );
  await refuseAnsweredDocuments([new Model.Document({ id: seed.insert('Core.Document', { name: 'Empty' }) })]);
});
