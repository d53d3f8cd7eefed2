import type { Point } from './base-map';

const pairOf = ({ lat, lng }: Point) => `${lat},${lng}`;

/** The address of a frame in which Google shows a place. It takes the scheme of the page. */
export const embeddedMapOf = (point: Point, key: string) =>
  `//www.google.com/maps/embed/v1/place?q=${pairOf(point)}&zoom=16&key=${encodeURIComponent(key)}`;

/** The street address of a point; nothing where Google knows of none. */
export async function addressAt(point: Point, key: string): Promise<string | undefined> {
  const response = await fetch(`https://maps.googleapis.com/maps/api/geocode/json?latlng=${pairOf(point)}&key=${encodeURIComponent(key)}`);
  const { status, results } = await response.json();
  return status === 'OK' ? results[0]?.formatted_address : undefined;
}
