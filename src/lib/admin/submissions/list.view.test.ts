/*
 * Shows the submission list of content area 3 in a browser and plays the server by hand. The tests
 * take requests by their position, counted from 0, and answer each before looking at what the list
 * does next. A request too many or in another order would therefore shift the later positions.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Core } from '../../../core/feature';
import '../../../core/late';
import { show } from '../../../gallery/testing';
import { openLine } from '../../data/testing/line';
import { TileApplication } from '../../shell';
import { SubmissionList } from '.';

test('after the last row of a page has been deleted, those of another page come', async () => {
  const { call } = openLine();
  const tile = new TileApplication(Core.tileTypes.core_html_tile!, { regionId: document.body, tileAppName: 'host' });
  show(() => new SubmissionList({ tile, title: 'Submissions', areas: [3], routeOf: String, back() {} }));
  // Page 2 holds a single row, so its deletion empties the list, and only an empty list is loaded
  // again. Call 1 is the deletion, call 2 the new load.
  (await call(0)).answer({ state: { total: 26, page: 2 }, items: [{ id: 26, created: '2026-03-05T18:30:00' }] });
  // The button is told apart by id and creation time, the two fields that the list names for this.
  await page.getByRole('button', { name: /^Delete .*26, 05-03-2026 18:30/ }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  (await call(1)).answer({ success: true });
  (await call(2)).answer({ state: { total: 25, page: 1 }, items: [{ id: 25 }] });
  await expect.element(page.getByText('25 submissions')).toBeVisible();
});

test('from the newest first, a press on the ids leads to the oldest first, and never to the order of the senders', async () => {
  const { call } = openLine();
  const tile = new TileApplication(Core.tileTypes.core_html_tile!, { regionId: document.body, tileAppName: 'host' });
  show(() => new SubmissionList({ tile, title: 'Submissions', areas: [3], routeOf: String, back() {} }));
  // The first load has no order of its own and falls back to descending ids. The first press then
  // asks for ascending, the second for descending again.
  const orders = ['descending', 'ascending', 'descending'];
  for (const [index, order] of orders.entries()) {
    const { address, answer } = await call(index);
    expect(address).toContain(`sort=CoreSubmission.id&direction=${order === 'ascending' ? 'ASC' : 'DESC'}`);
    answer({ state: { total: 2, page: 1 }, items: [{ id: 1 }, { id: 2 }] });
    await expect.element(page.getByRole('columnheader', { name: 'Id' })).toHaveAttribute('aria-sort', order);
    // This press causes the request that the next round waits for; the one after the last round
    // stays unanswered.
    await page.getByRole('button', { name: 'Id', exact: true }).click();
  }
});

test('whoever exports one page of several is told that the file is not everything', async () => {
  const { call } = openLine();
  const tile = new TileApplication(Core.tileTypes.core_html_tile!, { regionId: document.body, tileAppName: 'host' });
  const exportCsv = vi.fn();
  show(() => new SubmissionList({ tile, title: 'Submissions', areas: [3], routeOf: String, back() {}, exportCsv }));
  // One row of 26 is on screen, and 1 < 26 brings the message. With all rows on one page there
  // would be none.
  (await call(0)).answer({ state: { total: 26, page: 2 }, items: [{ id: 26 }] });
  await page.getByRole('button', { name: 'Export CSV' }).click();
  expect(exportCsv).toHaveBeenCalledWith([26]);
  await expect.element(page.getByRole('status').getByText('1 of 26 submissions')).toBeVisible();
});
