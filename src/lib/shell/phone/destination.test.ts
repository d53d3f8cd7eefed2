import { expect, test } from 'vitest';
import { configure } from '../../config';
import { destinationOf } from './destination';

configure({ defaultTile: () => 'home', loginTile: 'login', allowedTiles: ['^stream/event', /^terms/g] });
const isKnown = (slug: string) => ['home', 'login', 'stream', 'terms'].includes(slug);

test.each([
  [true, '', 'home', undefined],
  [true, 'stream/post/5', 'stream/post/5', undefined],
  [true, 'nowhere/5', 'home', 'unknown'],
  [false, '', 'login', 'login'],
  [false, 'stream/event/5', 'stream/event/5', undefined],
  [false, 'stream/post/5', 'login', 'login'],
  [false, 'terms', 'terms', undefined],
  [false, 'terms/again', 'terms/again', undefined],
  // Allowed by its pattern but known to nobody: the default tile that stands in is still behind the login.
  [false, 'terms_of_old', 'login', 'login'],
])('signed in: %s; "%s" leads to "%s"', (isSignedIn, asked, address, detour) => {
  expect(destinationOf(asked, { isSignedIn, isKnown })).toEqual({ address, detour });
});
