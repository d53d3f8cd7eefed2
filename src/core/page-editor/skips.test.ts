/*
 * Checks that moving slides alone can turn a forward skip into one that leads back.
 */
import { expect, test } from 'vitest';
import '../../entities';
import { listOf } from '../../lib/data';
import { skippingBack } from './skips';

test('a skip leads back once its slide has been moved behind the target', () => {
  // The skip to '0' matches no page tile, so its place is -1 and it never counts.
  const _skip_logics = [{ _action_id: { skip: '0' } }, { _action_id: { skip: '9' } }];
  const rows = [
    { id: 1, page_tile_id: 7, name: 'Your room', _skip_logics },
    { id: 2, page_tile_id: 9, name: 'About you' },
  ];
  const { models } = listOf('Core.SlideBuilderTile', rows, { fromServer: true });
  expect([skippingBack(models, [7, 8, 9]), skippingBack(models, [9, 7, 8])]).toEqual([[], [models[0]]]);
});
