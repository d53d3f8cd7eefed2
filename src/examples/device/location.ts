import { html } from 'lit-html';
import { Geolocation, type Position } from '../../lib/geolocation';
import { screens } from '../../lib/shell';
import { View } from '../../lib/views';
import { playLocationPlugins } from '../../platform/location';
import { standInPhone } from '../../platform/location/stand-in';

const [north, south, west, east] = [-33.86, -33.88, 151.19, 151.22];
/**
 * The corners follow the outline, each as latitude and longitude. Out of turn, the edges would
 * cross and enclose another shape.
 */
const campus = [
  [north, west],
  [north, east],
  [south, east],
  [south, west],
] as const;
const metresPerDegree = 111_000;

class Whereabouts extends View {
  static override className = 'stack';

  private readonly phone = standInPhone('android');
  private lines: readonly string[] = [];

  /**
   * The plugins come first and the handlers next, so that both are in place when geofencing and
   * the beacons start.
   */
  override onShow() {
    playLocationPlugins(this.phone.plugins);
    Geolocation.onEnterGeofenceHandler = ({ id }) => this.say(`Entered ${id}`);
    Geolocation.onExitGeofenceHandler = ({ id }) => this.say(`Left ${id}`);
    Geolocation.onBeaconChangedHandler = ([closest]) => this.say(`Closest beacon: ${closest?.name}`);
    Geolocation.onPositionUpdatedHandler = position => this.sayWhere(position);
    Geolocation.initGeofencing();
    // The centre works out as -33.87, 151.205. The radius is turned from degrees into metres and
    // rounded up, so that rounding cannot make the fence smaller.
    Geolocation.addGeofence(
      'the campus',
      (north + south) / 2,
      (west + east) / 2,
      Math.ceil(Geolocation.getRadiusOfPolygon(campus) * metresPerDegree),
    );
    Geolocation.startWatchingBeacons('stand-in');
  }

  /**
   * Also stops a position watch that a button has started. The plugins are taken away last, after
   * the calls that may still need them.
   */
  override onDestroy() {
    Geolocation.stopWatchingPosition();
    Geolocation.stopWatchingBeacons();
    Geolocation.removeAllGeofences();
    playLocationPlugins();
  }

  override template() {
    const button = (text: string, press: () => void) =>
      html`<button type="button" class="button secondary" @click=${press}>${text}</button>`;
    return html`
      <h1>Location</h1>
      <section class="card stack">
        <h2>Position</h2>
        <p>From this browser, if you allow it. It is sent nowhere.</p>
        <div class="button-group">
          ${button('Where am I?', () => Geolocation.getCurrentPosition(position => this.sayWhere(position)))}
          ${button(Geolocation.positionWatch ? 'Stop watching' : 'Watch every 5 seconds', () => this.toggleWatch())}
        </div>
      </section>
      <section class="card stack">
        <h2>Geofence and beacons</h2>
        <p>A stand-in plays the phone.</p>
        <div class="button-group">
          ${button('Walk in', () => this.phone.be('Inside'))}${button('Walk out', () => this.phone.be('Outside'))}
          ${button('Go to the front desk', () => this.phone.approach({ name: 'Front desk' }))}
        </div>
      </section>
      <div class="card stack" role="log">${(this.lines.length ? this.lines : ['Nothing has happened yet.']).map(line => html`<p>${line}</p>`)}</div>`;
  }

  private toggleWatch() {
    if (Geolocation.positionWatch) Geolocation.stopWatchingPosition();
    else Geolocation.startWatchingPosition(5);
    // The button's text depends on `Geolocation.positionWatch`, which does not render the view by
    // itself.
    this.render();
  }

  private sayWhere({ latitude, longitude }: Position) {
    // The point takes the same order as the corners, latitude first. At -33.87, 151.2 the line
    // reads `-33.8700, 151.2000: on the campus`.
    const side = Geolocation.checkPointInPolygon([latitude, longitude], campus) ? 'on' : 'off';
    this.say(`${latitude.toFixed(4)}, ${longitude.toFixed(4)}: ${side} the campus`);
  }

  private say(line: string) {
    // Keeps eight lines at most: the last seven and the new one. A ninth pushes out the oldest.
    this.lines = [...this.lines.slice(-7), line];
    this.render();
  }
}

export default screens({ title: 'Examples', routes: { '': Whereabouts } });
