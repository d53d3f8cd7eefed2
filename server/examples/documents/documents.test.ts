import { expect, test } from 'vitest';
import { seedDocument } from '../../core/documents';
import { serverForTest } from '../../testing';

test("nobody puts a document with somebody else's room change", async () => {
  const { seed, as, request } = serverForTest();
  const { content_area_id } = seedDocument(seed, { name: 'Check-in', entity_name: 'RoomChange' }, []);
  const { member } = as('resident@example.com')!;
  const changes = [member, seed.insert('Core.Member', {})].map(member_id => seed.insert('Examples.RoomChange', { name: 'Up', member_id }));
  const answers = changes.map(entity_id => request('POST', '/feature/core/coresubmission/api', { content_area_id, entity_id }));
  expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([200, 403]);
});
