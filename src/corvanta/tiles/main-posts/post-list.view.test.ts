/*
 * Clicks the "Date" heading of the real table in a browser and compares the order of the drawn
 * rows.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../gallery/testing';
import { listOf } from '../../../lib/data';
import '../../records';
import { postColumns, PostsCollectionView } from './post-list';

test('sorted by the date that they show, the post that goes out next comes first, whichever was written first', async () => {
  // "Spring clean" is first by `created` and by `modified`, 1 against 2 January, but goes out on 2
  // March, after "Water off" on 4 January. Only sorting by `schedule_date` gives the expected
  // order.
  const rows = [
    { id: 1, title: 'Spring clean', created: '2027-01-01 10:00:00', schedule_date: '2027-03-02 10:00:00' },
    { id: 2, title: 'Water off', created: '2027-01-02 10:00:00', schedule_date: '2027-01-04 10:00:00' },
  ].map(row => ({ ...row, type: 'alert', modified: row.created, is_scheduled: 1 }));
  const collection = listOf('Corvanta.Post').reset(rows, { fromServer: true });
  show(() => new PostsCollectionView({ collection, columns: postColumns({ namesTargets: false }) }));
  await page.getByRole('button', { name: 'Date' }).click();
  const shown = [...document.querySelectorAll('.veska-super-list-list-row')].map(
    row => row.textContent!.match(/Spring clean|Water off/)![0],
  );
  expect(shown).toEqual(['Water off', 'Spring clean']);
});
