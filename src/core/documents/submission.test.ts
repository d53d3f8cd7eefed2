import { expect, test } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { setUser } from '../../lib/session/session';
import { getDocumentSubmission } from './submission';
import { Model } from '../model';

test("a person's own submission comes with its answers, is kept until it is asked for afresh, and one that was deleted meanwhile begins anew", async () => {
  const site = serverForTest();
  const { user } = site.as('admin@example.com')!;
  setUser({ id: user });
  const [area, otherArea] = [site.seed.insert('Core.ContentArea', {}), site.seed.insert('Core.ContentArea', {})];
  site.seed.insert('Core.Submission', { content_area_id: area, user_id: site.seed.insert('Core.User', { email: 'somebody@example.com' }) });
  const stored = await new Model.Submission({ content_area_id: area, _submission_datas: [{ data: 'Yes' }] }).save();
  expect((await getDocumentSubmission(otherArea)).isNew()).toBe(true);

  const found = await getDocumentSubmission(area);
  expect(found.id).toBe(stored.id);
  expect(found.related('submission_datas')!.at(0)!.get('data')).toBe('Yes');
  await stored.destroy();
  expect(await getDocumentSubmission(area)).toBe(found);
  expect((await getDocumentSubmission(area, { force: true })).isNew()).toBe(true);
});
