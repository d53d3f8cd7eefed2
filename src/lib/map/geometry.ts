import type { Bounds, Point } from '../../platform/maps';

export type Vertex = readonly [x: number, y: number];

/** From the mean of the vertices to the farthest of them, in their own units. */
export function getRadiusOfPolygon(polygon: readonly Vertex[]) {
  const mean = (axis: 0 | 1) => polygon.reduce((sum, vertex) => sum + vertex[axis], 0) / polygon.length;
  const [middleX, middleY] = [mean(0), mean(1)];
  return Math.max(0, ...polygon.map(([x, y]) => Math.hypot(x - middleX, y - middleY)));
}

/** By the even-odd rule, on a plane. The left and lower edges belong to the polygon, the right and upper ones do not. */
export function checkPointInPolygon([x, y]: Vertex, polygon: readonly Vertex[]) {
  const crossed = polygon.filter(([toX, toY], index) => {
    const [fromX, fromY] = polygon.at(index - 1)!;
    const spansLevel = (toY <= y && y < fromY) || (fromY <= y && y < toY);
    return spansLevel && x < ((fromX - toX) * (y - toY)) / (fromY - toY) + toX;
  });
  return crossed.length % 2 === 1;
}

/** The point of `{ lat, lng }` or `{ latitude, longitude }`, given as numbers or as text. What names no place gives nothing. */
export function transferToGoogleLanlng(location: unknown): Point | undefined {
  if (!location || typeof location !== 'object') throw new Error('Error, could not parse the location object, please check your format');
  const { lat, lng, latitude, longitude } = location as { [name: string]: unknown };
  const point = 'lat' in location ? { lat: degrees(lat), lng: degrees(lng) } : { lat: degrees(latitude), lng: degrees(longitude) };
  return Number.isFinite(point.lat + point.lng) ? point : undefined;
}

/** Bounds as they are; of a list of points, the smallest that hold them all. */
export function boundsOf(area: unknown): Bounds | undefined {
  if (!Array.isArray(area)) return 'north' in Object(area) ? (area as Bounds) : undefined;
  const points = area.flatMap(location => transferToGoogleLanlng(location) ?? []);
  if (!points.length) return;
  const [lats, lngs] = [points.map(({ lat }) => lat), points.map(({ lng }) => lng)];
  return { north: Math.max(...lats), east: Math.max(...lngs), south: Math.min(...lats), west: Math.min(...lngs) };
}

/** The middle of the box around the points. */
export function middleOf(points: readonly Point[]): Point {
  const { north, east, south, west } = boundsOf(points)!;
  return { lat: (north + south) / 2, lng: (east + west) / 2 };
}

/** Google's own points tell their degrees when called. */
const degrees = (given: unknown) => parseFloat(String(typeof given === 'function' ? given() : given));
