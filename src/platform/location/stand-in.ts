/*
 * Plays a phone's location plug-ins in memory. Circles from either system's interface land in one
 * map and beacon callbacks in one set, and nothing is reported until a test calls `be` or
 * `approach`. Both reach only what is registered at that moment, so the app must have set its
 * listeners before.
 */
import type { Beacon, BeaconScanner, IosLocationManager, LocationPlugins, Reported } from '.';

/** A phone that goes where it is told: its plug-ins, and the means to move it. */
export function standInPhone(system: 'android' | 'ios') {
  const monitored = new Map<string, Reported>();
  const watches = new Set<Parameters<BeaconScanner['watchClosest']>[0]>();
  let delegate: Parameters<IosLocationManager['setDelegate']>[0] | undefined;
  const monitor = async (circle: Reported) => monitored.set(circle.id, circle);
  const agree = async () => {};

  const { android, ios, beacons }: Required<LocationPlugins> = {
    android: { initialize: agree, addOrUpdate: monitor, removeAll: async () => monitored.clear() },
    ios: {
      setDelegate: given => (delegate = given),
      requestAlwaysAuthorization: agree,
      startMonitoringForRegion: monitor,
      stopMonitoringForRegion: async ({ id }) => monitored.delete(id),
      getMonitoredRegions: async () => [...monitored.values()],
    },
    beacons: {
      start: agree,
      // `Set.add` returns the set, which is truthy, so the callback itself is answered and serves
      // as the handle that `clearWatch` compares.
      watchClosest: changed => watches.add(changed) && changed,
      clearWatch: handle => watches.forEach(watch => watch === handle && watches.delete(watch)),
    },
  };

  return {
    plugins: system === 'android' ? { android, beacons } : { ios, beacons },

    /** Reports the same state for every monitored circle. */
    be(state: 'Inside' | 'Outside' | 'Unknown') {
      const transitionType = { Inside: 1, Outside: 2, Unknown: 4 }[state];
      // The handler is read from this very object at each call, because the app assigns it there.
      // Android gets all circles in one call, iOS one call for each.
      android.onTransitionReceived?.([...monitored.values()].map(circle => ({ ...circle, transitionType })));
      for (const region of monitored.values()) delegate?.didDetermineStateForRegion({ region, state: `CLRegionState${state}` });
    },

    approach: (...near: Beacon[]) => watches.forEach(changed => changed({ filteredMicroLocation: { beacons: near } })),
  };
}
