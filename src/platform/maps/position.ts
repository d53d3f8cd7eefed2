import type { Point } from './base-map';

/** Where the device is; nothing when it cannot or may not say. */
export function currentPosition() {
  return new Promise<Point | undefined>(resolve => {
    if (!navigator.geolocation) return resolve(undefined);
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ lat: coords.latitude, lng: coords.longitude }),
      () => resolve(undefined),
    );
  });
}
