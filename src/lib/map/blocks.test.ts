/*
 * Checks against a test server that a drawn block is saved together with its polygon and corners,
 * and that reshaping it replaces the stored corners.
 */
import { expect, test } from 'vitest';
import { serverForTest } from '../../../server/testing';
import { Model } from '../../corvanta/model';
import { coordinatesOf, newBlock, pathOf, polygonOf } from './blocks';

const square = [
  { lat: -33.1, lng: 151.1 },
  { lat: -33.1, lng: 151.2 },
  { lat: -33.2, lng: 151.2 },
  { lat: -33.2, lng: 151.1 },
];

test('a drawn block is stored in one piece, and a new outline replaces the old one in its own order', async () => {
  const site = serverForTest({ seed: 'core' });
  site.as('admin@example.com');
  const classes = {
    blockModel: Model.SubRegion,
    polygonModel: Model.Polygon,
    coordinateModel: Model.Coordinate,
    coordinateCollection: Model.CoordinateCollection,
  };
  const drawn = newBlock(square, classes, () => '#F39C12');
  polygonOf(drawn)!.set({ name: 'Yard' });
  await drawn.save({ name: 'Yard' });
  const stored = () => new Model.SubRegion({ id: drawn.id }).fetch({ expand: ['polygon_id.coordinates'] });
  // Two separate copies are fetched before either changes, so the second save comes from a copy
  // that knows nothing of the first.
  const [block, colleagues] = [await stored(), await stored()];
  expect(pathOf(block)).toEqual(square);

  // The last three corners backwards, so an outline that came back in the square's order would
  // fail.
  const triangle = square.slice(1).reverse();
  // The colleague's corners do not mix with those that are drawn after them.
  for (const [reshaped, path] of [[colleagues, square.slice(0, 3)] as const, [block, triangle] as const]) {
    polygonOf(reshaped)!.set({ _coordinates: coordinatesOf(path, classes) });
    await reshaped.save();
  }
  expect(pathOf(await stored())).toEqual(triangle);
  // The saves brought 4, 3 and 3 corners. Only the last three may remain, not all ten.
  expect(site.server.records('Corvanta.Coordinate').count({})).toBe(3);
});
