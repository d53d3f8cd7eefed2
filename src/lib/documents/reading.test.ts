/*
 * Plays two rounds of fetching and forgetting over a scripted line, then reads what the device
 * still holds.
 */
import { expect, onTestFinished, test } from 'vitest';
import '../../core/late';
import { keepRecordsOn, listOf } from '../data';
import { openLine } from '../data/testing/line';
import { startDevice } from '../offline/testing/device';
import { fetchDocuments, forgetWithdrawn } from './reading';

test('a document that the server no longer offers is not offered without a connection either', async () => {
  await startDevice();
  onTestFinished(() => keepRecordsOn(undefined));
  const line = openLine();
  const row = (id: number) => ({ id, published: 1, entity_name: 'Room' });
  const documents = listOf('Core.Document');
  // Round 0 offers documents 1 and 2, round 1 only 2, so the second forgetWithdrawn finds 1 kept
  // but no longer offered.
  for (const [at, rows] of [[row(1), row(2)], [row(2)]].entries()) {
    // Awaited only after the answer is given: awaited here, it would hold up the very answer it
    // waits for.
    const fetching = fetchDocuments(documents, 'Room');
    (await line.call(at)).answer(rows);
    await fetching;
    await forgetWithdrawn(documents, 'Room');
  }
  const offered = await listOf('Core.Document').fetch({ where: { entity_name: 'Room' } }, { from: 'device' });
  expect(offered.models.map(({ id }) => id)).toEqual([2]);
});
