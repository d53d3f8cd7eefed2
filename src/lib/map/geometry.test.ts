/*
 * Holds the polygon, location and bounds helpers, and the projection, zoom and scale of the map
 * platform, to fixed results.
 */
import { expect, test } from 'vitest';
import { project, scaleAt, unproject, viewOf } from '../../platform/maps/mercator';
import { boundsOf, checkPointInPolygon, getRadiusOfPolygon, transferToGoogleLanlng, type Vertex } from './geometry';

// Repeated vertices count towards the mean: (0 + 0 + 9) / 3 is 3, and the farthest vertex lies 6
// away. No vertices give 0 and not NaN.
test.each<[[number, number][], number]>([
  [
    [
      [0, 0],
      [2, 0],
      [2, 2],
      [0, 2],
    ],
    Math.SQRT2,
  ],
  [
    [
      [0, 0],
      [0, 0],
      [9, 0],
    ],
    6,
  ],
  [[], 0],
])('the radius of %j is %d', (polygon, radius) => expect(getRadiusOfPolygon(polygon)).toBeCloseTo(radius));

// A longitude of "0" is a real place and must not pass for a missing one, while null parses to NaN
// and gives undefined.
test.each([
  [
    { lat: 1, lng: 2 },
    { lat: 1, lng: 2 },
  ],
  [
    { latitude: '-33.5', longitude: '0' },
    { lat: -33.5, lng: 0 },
  ],
  [
    { lat: () => 1, lng: () => 2 },
    { lat: 1, lng: 2 },
  ],
  [{ latitude: null, longitude: '' }, undefined],
  [{ x: 1 }, undefined],
])('%j is the point %j', (location, point) => expect(transferToGoogleLanlng(location)).toEqual(point));

test('what is no object is no location', () => expect(() => transferToGoogleLanlng(5)).toThrow('could not parse the location object'));

test.each([
  [
    [
      { lat: 5, lng: 1 },
      { lat: -2, lng: 3 },
    ],
    { north: 5, east: 3, south: -2, west: 1 },
  ],
  [[], undefined],
  ['Sydney', undefined],
])('the bounds of %j', (area, bounds) => expect(boundsOf(area)).toEqual(bounds));

test('a point is found where street maps have it, and found again from there', () => {
  const pixel = project({ lat: 41.85, lng: -87.65 }, 3);
  // At zoom 3 the world is 256 * 8 = 2048 pixels wide, so x is (180 - 87.65) / 360 * 2048, about
  // 525.4.
  expect([Math.floor(pixel.x), Math.floor(pixel.y)]).toEqual([525, 761]);
  expect(unproject(pixel, 3).lat).toBeCloseTo(41.85, 9);
});

// A quarter of the equator takes 64 pixels at zoom 0 and doubles with each level, so it needs 256
// at zoom 2. One pixel less forces zoom 1.
test.each([
  [256, 2],
  [255, 1],
  [512, 3],
])('a quarter of the equator fits %i pixels at zoom %i', (width, zoom) => {
  expect(viewOf({ north: 1, south: -1, west: 0, east: 90 }, width, 500).zoom).toBe(zoom);
});

// Ground distance per pixel shrinks with the cosine of the latitude, which is 0.5 at 60 degrees,
// so 200 m becomes 100 m.
test.each([
  [0, 16, '200 m'],
  [60, 16, '100 m'],
  [0, 10, '10 km'],
])('the scale at latitude %i and zoom %i shows %s', (lat, zoom, text) => {
  expect(scaleAt({ lat, lng: 0 }, zoom).text).toBe(text);
});

const pointsOf = (text: string) => text.split(' ').map(pair => pair.split(',').map(Number) as unknown as Vertex);

// Points on edges are listed on purpose: left and lower ones under inside, right and upper ones
// under outside. In the notch, 1.5,2 has two edges to its right, an even number, and so lies
// outside.
test.each([
  { name: 'a square', outline: '0,0 1,0 1,1 0,1', inside: '.5,.5 0,.5 .5,0 0,0', outside: '1,.5 .5,1 1,0 1,1 0,1 2,.5' },
  { name: 'a notch', outline: '0,0 3,0 3,3 2,3 2,1 1,1 1,3 0,3', inside: '.5,2 2.5,2 1.5,.5', outside: '1.5,2' },
  { name: 'a triangle', outline: '0,0 4,0 0,3', inside: '1.9,1.5', outside: '2.1,1.5 -1,0' },
])('what lies in $name, whichever way round it is drawn', ({ outline, inside, outside }) => {
  for (const polygon of [pointsOf(outline), pointsOf(outline).reverse()]) {
    expect(pointsOf(`${inside} ${outside}`).filter(point => checkPointInPolygon(point, polygon))).toEqual(pointsOf(inside));
  }
});

test('nothing lies in a polygon without vertices', () => expect(checkPointInPolygon([0, 0], [])).toBe(false));
