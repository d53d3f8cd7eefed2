/*
 * Shows a PropertyMap in a browser with the map's place search replaced by a spy, then plays the
 * user by calling the handler which the view passed to that search.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../../../entities';
import { show } from '../../../../gallery/testing';
import { listOf, recordOf } from '../../../../lib/data';
import type { Place } from '../../../../lib/map';
import { PlainMap } from '../../../../platform/maps/plain';
import { PropertyMap } from './map';

test('a chosen place gives the property its text and the corners of what the map shows; an unknown one gives nothing', async () => {
  const searchPlaces = vi.fn<(input: HTMLInputElement, chosen: (place: Place) => void) => void>();
  // Set on the prototype because the view makes its map itself, out of the test's reach. The line
  // below takes the spy away again for later tests.
  Object.assign(PlainMap.prototype, { searchPlaces });
  onTestFinished(() => void Object.assign(PlainMap.prototype, { searchPlaces: undefined }));
  const property = recordOf('Corvanta.Property', { bottom_lat: 1, left_long: 1, top_lat: 0, right_long: 0 });
  const input = Object.assign(document.createElement('input'), { value: '4 Lantern Street' });
  show(() => new PropertyMap({ property, collection: listOf('Corvanta.SubRegion'), locationInput: () => input }));
  // The search is set up only after the map is shown, hence the long wait. The second argument of
  // that call is the handler for a chosen place.
  const [, choose] = await vi.waitUntil(() => searchPlaces.mock.lastCall, { timeout: 15_000 });

  choose({ name: 'Nowhere' });
  await expect.element(page.getByRole('dialog')).toHaveTextContent("No details available for input: 'Nowhere'");
  await page.getByRole('button', { name: 'OK' }).click();
  expect(property.get('property_location')).toBeNull();

  const viewport = { north: -33.87, east: 151.2, south: -33.89, west: 151.18 };
  choose({ name: 'Lantern Street', location: { lat: -33.88, lng: 151.19 }, viewport });
  const { property_location, bottom_lat, left_long, top_lat, right_long } = property.attributes;
  expect(property_location).toBe('4 Lantern Street');
  // Each difference tells how far the visible map reaches beyond the viewport: a `bottom_lat` of
  // -33.86 against a north of -33.87 gives 0.01. The starting value of 1 would give 34.87 and
  // fail.
  expect([bottom_lat - viewport.north, left_long - viewport.east, viewport.south - top_lat, viewport.west - right_long]).toSatisfy(
    (beyond: number[]) => beyond.every(degrees => degrees > -0.001 && degrees < 0.1),
  );
});
