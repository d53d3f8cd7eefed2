/*
 * Checks where `redirectRows` takes a login tile's redirects from when the page has handed the
 * settings over.
 */
import { expect, test, vi } from 'vitest';
import '../entities';
import type { TileApplication } from '../lib/shell';
import { redirectRows } from './login';

test('a login tile leads where the settings say that its page has handed over', async () => {
  const _redirects = [
    { id: 1, group: '5', redirect: '8', _redirect: { id: '8', slug: 'staff' } },
    { id: 2, group: '0', redirect: null, _redirect: null },
  ];
  // `redirectRows` asks `tile.record` only when `options.model` is missing, so here it must stay
  // uncalled.
  const record = vi.fn();
  const options = { regionId: '', model: { id: '3', _redirects } };
  const tile = { options, record } as Partial<TileApplication> as TileApplication;
  // The group '5' comes out as the number 5.
  expect(await redirectRows(tile)).toMatchObject([{ group: 5, _redirect: { slug: 'staff' } }, { group: 0 }]);
  expect(record).not.toHaveBeenCalled();
});
