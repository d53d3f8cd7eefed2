import { expect, test } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { getDocumentSubmission } from './submission';
import { Model } from '../model';

test("a document's submission is kept until it is asked for afresh, and one that was deleted meanwhile begins anew", async () => {
  const site = serverForTest();
  site.as('admin@example.com');
  const [area, otherArea] = [site.seed.insert('Core.ContentArea', {}), site.seed.insert('Core.ContentArea', {})];
  const stored = await new Model.Submission({ content_area_id: area }).save();
  expect((await getDocumentSubmission(otherArea)).isNew()).toBe(true);

  const found = await getDocumentSubmission(area);
  expect(found.id).toBe(stored.id);
  await stored.destroy();
  expect(await getDocumentSubmission(area)).toBe(found);
  expect((await getDocumentSubmission(area, { force: true })).isNew()).toBe(true);
});
