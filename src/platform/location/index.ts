import { device } from '../device';

export interface Circle {
  id: string;
  latitude: number;
  longitude: number;
  radius: number;
}

/** A circle as a phone reports it: Android with a `transitionType` (1 enter, 2 exit, 3 both), iOS with a `typeName` and a `state`. */
export interface Reported extends Circle {
  transitionType?: number;
  typeName?: string;
  state?: string;
}

interface AndroidGeofences {
  initialize(): Promise<unknown>;
  onTransitionReceived?(geofences: readonly Reported[]): void;
  addOrUpdate(geofence: Reported & { notification: { title: string; text: string } }): Promise<unknown>;
  removeAll(): Promise<unknown>;
}

type RegionListener = (report: { region: Reported; state?: string }) => void;

export interface IosLocationManager {
  setDelegate(delegate: {
    didDetermineStateForRegion: RegionListener;
    didEnterRegion: RegionListener;
    didExitRegion: RegionListener;
  }): void;
  requestAlwaysAuthorization(): Promise<unknown>;
  startMonitoringForRegion(region: Reported): Promise<unknown>;
  stopMonitoringForRegion(region: Reported): Promise<unknown>;
  getMonitoredRegions(): Promise<readonly Reported[]>;
}

export type Beacon = { [field: string]: unknown };

export interface BeaconScanner {
  start(appToken: string): Promise<unknown>;
  /** Returns the handle of the watch. */
  watchClosest(
    changed: (report: { filteredMicroLocation: { beacons: readonly Beacon[] } }) => void,
    failed: () => void,
    options: { secondsBeforeExitBeacon: number; filter: object },
  ): unknown;
  clearWatch(handle: unknown): void;
}

export interface LocationPlugins {
  android?: AndroidGeofences;
  ios?: IosLocationManager;
  beacons?: BeaconScanner;
}

let standIn: LocationPlugins | undefined;

/** Lets a browser or a test play the phone. Without an argument, the phone's own count again. */
export function playLocationPlugins(played?: LocationPlugins) {
  standIn = played;
}

/** Those that suit this phone, of the plug-ins that a native shell has put on the page as `locationPlugins`. */
export function locationPlugins(): LocationPlugins {
  const { android, ios, beacons } = (globalThis as { locationPlugins?: LocationPlugins }).locationPlugins ?? {};
  const { platform } = device.info;
  return standIn ?? { beacons, ...(platform === 'android' && { android }), ...(platform === 'ios' && { ios }) };
}

/** One fix from the web view's own service. Rejects when there is none, or it may not tell. */
export const positionFix = () =>
  new Promise<GeolocationPosition>((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject));
