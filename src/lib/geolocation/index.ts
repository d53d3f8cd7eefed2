/*
 * Connects the phone's location plugins to four replaceable handlers, for entering a geofence,
 * leaving one, a new position and a change of beacons. The Android and iOS geofence plugins report
 * in different shapes, so both go through one private step that finds the transition and picks the
 * handler. Position fixes and beacon reports each go straight to their own handler. The plugins
 * can report geofences only once initGeofencing has registered the listeners. One shared instance
 * holds the handlers, the timer and the beacon watch, so setting a handler again replaces the
 * earlier one.
 */
import { locationPlugins, positionFix, type Beacon, type Circle, type Reported } from '../../platform/location';
import { getLogger } from '../log';
import { checkPointInPolygon, getRadiusOfPolygon } from '../map/geometry';

type Geofence = Circle & { transition?: 'enter' | 'exit' };
export type Position = Pick<GeolocationCoordinates, 'latitude' | 'longitude' | 'altitude' | 'accuracy'>;
type Handler<Told> = ((told: Told) => void) | null;

/**
 * Numeric codes and iOS state names share one table, since number keys become text. A key that is
 * not listed finds undefined, which counts as no transition.
 */
const transitions: { [codeOrState: string]: Geofence['transition'] } = {
  1: 'enter',
  2: 'exit',
  CLRegionStateInside: 'enter',
  CLRegionStateOutside: 'exit',
};
/**
 * The codes 1 and 2 from the table combined as bits, so one registration asks for both directions.
 */
const enterAndExit = 3;
/**
 * Tells geofences from other iOS regions. Reports and removal both pass over regions of another
 * type.
 */
const circular = 'CircularRegion';

const log = (line: string) => getLogger('VESKA.Geolocation').info(line);
/**
 * Gives back a function, so the line is written when a promise settles and not while the chain is
 * being built.
 */
const logging = (line: string) => () => log(line);
/** Logs a line and what went wrong. The fields of an error lie on its prototype, where JSON does not look. */
const loggingWhy = (line: string) => (problem: { code?: unknown; message?: string }) =>
  log(line + JSON.stringify(problem?.message ? { code: problem.code, message: problem.message } : problem));

/** Where the phone is. A feature puts its reactions into the four handlers. Failures are only logged. */
class LocationServices {
  onEnterGeofenceHandler: Handler<Geofence> = null;
  onExitGeofenceHandler: Handler<Geofence> = null;
  onPositionUpdatedHandler: Handler<Position> = null;
  onBeaconChangedHandler: Handler<readonly Beacon[]> = null;
  positionWatch: ReturnType<typeof setInterval> | null = null;
  /**
   * Whatever watchClosest returned, kept only for clearWatch. Just null means that there is no
   * watch, so an id of 0 would still be cleared.
   */
  beaconWatch: unknown = null;
  readonly getRadiusOfPolygon = getRadiusOfPolygon;
  readonly checkPointInPolygon = checkPointInPolygon;
  /** Counts the starts and stops of the beacon watch: one that was stopped while scanning started must not begin. */
  private beaconTurn = 0;

  initGeofencing() {
    log('initialising geofencing');
    const { android, ios } = locationPlugins();
    // One Android event can bring several geofences, and each is reported by itself.
    if (android) android.onTransitionReceived = geofences => geofences.forEach(geofence => this.report(geofence));
    const reportRegion = (region: Reported, state?: string) => region.typeName === circular && this.report({ ...region, state });
    ios?.setDelegate({
      didDetermineStateForRegion: ({ region, state }) => reportRegion(region, state),
      // Enter and exit events are read without a state, so the matching state name is supplied and
      // the same table serves all three events.
      didEnterRegion: ({ region }) => reportRegion(region, 'CLRegionStateInside'),
      didExitRegion: ({ region }) => reportRegion(region, 'CLRegionStateOutside'),
    });
    // The listeners are set before this, so an event that follows at once finds them. iOS is asked
    // for permission only when Android gives no promise, and without either plugin nothing
    // happens.
    (android?.initialize() ?? ios?.requestAlwaysAuthorization())?.catch(loggingWhy('initialising geofencing failed: '));
  }

  addGeofence(id: string, latitude: number, longitude: number, radius: number) {
    log('adding geofence');
    const { android, ios } = locationPlugins();
    const circle = { id, latitude, longitude, radius };
    android
      ?.addOrUpdate({ ...circle, transitionType: enterAndExit, notification: { title: 'hey', text: 'how are you' } })
      .then(logging('geofence successfully added'), loggingWhy('adding geofence failed: '));
    ios
      ?.startMonitoringForRegion({ ...circle, typeName: circular })
      .then(logging('Geofence successfully added'), loggingWhy('Adding geofence failed: '));
  }

  removeAllGeofences(callback?: () => void) {
    log('removing existing geofences');
    const { android, ios } = locationPlugins();
    // Regions are stopped one by one, and the result waits for all of them; a single failure makes
    // the whole removal fail. The iOS plugin is surely there, because only its own list of regions
    // leads here.
    const stopAll = (regions: readonly Reported[]) =>
      Promise.all(regions.filter(({ typeName }) => typeName === circular).map(region => ios!.stopMonitoringForRegion(region)));
    // Wrapping the result lets the callback run even when there is no plugin. After a failure only
    // the log line is written and the callback is not called.
    Promise.resolve(android?.removeAll() ?? ios?.getMonitoredRegions().then(stopAll)).then(
      () => callback?.(),
      logging('failed to remove geofences'),
    );
  }

  onEnterGeofence(reported: Reported) {
    log('geofence entered');
    this.onEnterGeofenceHandler?.(this.geofenceToGeneric(reported));
  }

  onExitGeofence(reported: Reported) {
    log('geofence exited');
    this.onExitGeofenceHandler?.(this.geofenceToGeneric(reported));
  }

  /**
   * The numeric code wins, and the state serves when there is none. Code 1 becomes the key "1" and
   * gives "enter"; with neither, the key is "undefined" and the transition stays undefined.
   */
  geofenceToGeneric({ id, latitude, longitude, radius, transitionType, state }: Reported): Geofence {
    return { id, latitude, longitude, radius, transition: transitions[String(transitionType ?? state)] };
  }

  /**
   * The callback hears of a fix only. After a failure it is not called, so a caller must not wait
   * for it.
   */
  getCurrentPosition(callback?: Handler<Position>) {
    log('getting gps position');
    positionFix().then(
      ({ coords: { latitude, longitude, altitude, accuracy } }) => callback?.({ latitude, longitude, altitude, accuracy }),
      loggingWhy('Could not get GPS position: '),
    );
  }

  /** The first fix is taken after one interval. A watch that runs already is replaced. */
  startWatchingPosition(seconds: number) {
    log('starting to watch gps position');
    // Without this a second start would leave the first timer running, with no id left to stop it.
    clearInterval(this.positionWatch ?? undefined);
    this.positionWatch = setInterval(() => this.getCurrentPosition(position => this.onPositionUpdated(position)), seconds * 1000);
  }

  stopWatchingPosition() {
    log('stopping watching gps position');
    clearInterval(this.positionWatch ?? undefined);
    this.positionWatch = null;
  }

  onPositionUpdated(position: Position) {
    log('gps position updated');
    this.onPositionUpdatedHandler?.(position);
  }

  startWatchingBeacons(appToken: string) {
    log('stawrting to watch for beacons');
    log('initialising beacon scanning');
    const scanner = this.scannerWithoutWatch();
    // Read after scannerWithoutWatch has counted this start. If it is 4 here, a stop or another
    // start before scanning is ready makes the count 5, and this start then gives up.
    const turn = this.beaconTurn;
    scanner?.start(appToken).then(() => {
      if (turn !== this.beaconTurn) return;
      this.beaconWatch = scanner.watchClosest(
        report => this.onBeaconChanged(report.filteredMicroLocation.beacons),
        logging('failed to watch beacon changes'),
        { secondsBeforeExitBeacon: 1, filter: {} },
      );
    }, logging('failed to initialise beacon scanning'));
  }

  /**
   * Clearing also advances the count, so a start that is still waiting for the scanner is called
   * off too.
   */
  stopWatchingBeacons() {
    log('stopping watching beacons');
    this.scannerWithoutWatch();
  }

  onBeaconChanged(beacons: readonly Beacon[]) {
    log('closest beacon changed');
    this.onBeaconChangedHandler?.(beacons);
  }

  /** A state that is not known is neither: it must not say that somebody has left. */
  private report(reported: Reported) {
    const { transition } = this.geofenceToGeneric(reported);
    if (transition === 'enter') this.onEnterGeofence(reported);
    if (transition === 'exit') this.onExitGeofence(reported);
  }

  /**
   * Starting and stopping both pass through here, so there is at most one watch. The count
   * advances even when the plugin is absent, and the result is then undefined.
   */
  private scannerWithoutWatch() {
    const { beacons } = locationPlugins();
    if (!beacons) log('Bluecats plugin failed');
    if (this.beaconWatch !== null) beacons?.clearWatch(this.beaconWatch);
    this.beaconWatch = null;
    this.beaconTurn++;
    return beacons;
  }
}

export const Geolocation = new LocationServices();
