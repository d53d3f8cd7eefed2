import { afterEach, expect, test, vi } from 'vitest';
import { playLocationPlugins } from '../../platform/location';
import { standInPhone } from '../../platform/location/stand-in';
import { Geolocation } from '.';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  playLocationPlugins();
});

test.each(['android', 'ios'] as const)(
  'on %s a geofence tells entry and exit, nothing of an unknown state, and nothing once removed',
  async system => {
    const phone = standInPhone(system);
    // One mock serves both handlers, so the order of entry and exit is checked as well.
    const told = (Geolocation.onEnterGeofenceHandler = Geolocation.onExitGeofenceHandler = vi.fn());
    playLocationPlugins(phone.plugins);
    Geolocation.initGeofencing();
    Geolocation.addGeofence('house', -33, 151, 80);
    for (const state of ['Inside', 'Unknown', 'Outside'] as const) phone.be(state);
    await new Promise<void>(removed => Geolocation.removeAllGeofences(removed));
    phone.be('Inside');
    const house = { id: 'house', latitude: -33, longitude: 151, radius: 80 };
    expect(told.mock.calls.flat()).toEqual(['enter', 'exit'].map(transition => ({ ...house, transition })));
  },
);

test('a second position watch replaces the first, and one stop ends both', async () => {
  const coords = { latitude: 1, longitude: 2, altitude: null, accuracy: 5 };
  const told = (Geolocation.onPositionUpdatedHandler = vi.fn());
  vi.useFakeTimers();
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition: (found: (fix: object) => void) => found({ coords }) } });
  Geolocation.startWatchingPosition(1);
  Geolocation.startWatchingPosition(5);
  await vi.advanceTimersByTimeAsync(10_000);
  // The watch of 5 tells two positions in the first ten seconds. Had the watch of 1 gone on, or
  // the stop missed one, there would be more.
  Geolocation.stopWatchingPosition();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(told.mock.calls.flat()).toEqual([coords, coords]);
});

test('the closest beacons are told once, and not after a stop that came while scanning started', async () => {
  const phone = standInPhone('ios');
  const told = (Geolocation.onBeaconChangedHandler = vi.fn());
  playLocationPlugins(phone.plugins);
  // The mock is not cleared between the rounds: a single call at the end means that the round with
  // the stop told nothing.
  for (const isStopped of [false, true]) {
    Geolocation.startWatchingBeacons('token');
    Geolocation.startWatchingBeacons('token');
    if (isStopped) Geolocation.stopWatchingBeacons();
    // Gives the start, which is still under way, a turn of the timers to finish before a beacon
    // comes near.
    await new Promise(started => setTimeout(started));
    phone.approach({ name: 'Desk' });
  }
  expect(told.mock.calls).toEqual([[[{ name: 'Desk' }]]]);
});
