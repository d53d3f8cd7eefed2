import { config } from '../config';
import { Emitter, Queue } from '../data';

/**
 * The address and the back stack. The stack is the truth and changes at once; the browser's history follows it,
 * so that the browser's own Back and a reload work too. Raises "change" always,
 * and then "arrive" when what the address names is to be shown, "pass" when it only changed.
 */
class AddressHistory extends Emitter {
  /** The addresses that were visited, newest last; never the same twice in a row. */
  readonly savedStates: string[] = [];
  /** A browser drops a step back that is still under way when the next change comes. */
  private readonly writes = new Queue();
  private hasSteppedBack?: () => void;
  /** Entries of the browser that are surely this page's own: one step further would leave the app. */
  private ownEntries = 0;

  get address() {
    return this.savedStates.at(-1) ?? browserAddress();
  }
  get canGoBack() {
    return this.savedStates.length > 1;
  }

  start() {
    window.addEventListener('popstate', this.followBrowser);
  }

  visit(address: string, { replace = false } = {}) {
    const isNew = !replace && this.savedStates.length > 0 && address !== this.address;
    if (!isNew) this.savedStates.pop();
    this.remember(address);
    if (isNew) this.countEntry();
    void this.writes.run(() => history[isNew ? 'pushState' : 'replaceState'](visited, '', urlOf(address)));
    this.trigger('change');
  }

  /** Takes the newest address off the stack and answers the one before it. */
  back() {
    this.savedStates.pop();
    if (this.ownEntries > 0) {
      this.ownEntries--;
      void this.writes.run(() => this.stepBack());
    }
    this.visit(this.address, { replace: true });
    return this.address;
  }

  /** Only the present address stays. */
  forget() {
    this.savedStates.splice(0, this.savedStates.length - 1);
    this.trigger('change');
  }

  private readonly followBrowser = (event: PopStateEvent) => {
    if (this.hasSteppedBack) return this.hasSteppedBack();
    const address = browserAddress();
    // A link to the page before is a step forward: only an entry that was visited before has a state.
    const isBack = event.state !== null && address === this.savedStates.at(-2);
    if (isBack) this.savedStates.pop();
    else this.remember(address);
    if (event.state === null) this.countEntry();
    else this.ownEntries = isBack ? Math.max(this.ownEntries - 1, 0) : 0;
    this.visit(address, { replace: true });
    this.trigger('arrive', address);
  };

  private remember(address: string) {
    if (address !== this.savedStates.at(-1)) this.savedStates.push(address);
  }

  private countEntry() {
    this.ownEntries = Math.min(this.ownEntries + 1, keptByBrowsers);
  }

  private async stepBack() {
    await new Promise<void>(done => {
      this.hasSteppedBack = done;
      history.back();
    });
    this.hasSteppedBack = undefined;
  }
}

export const addressHistory = /* @__PURE__ */ new AddressHistory();

const visited = { isVisited: true };
/** Browsers forget all but the newest fifty entries. */
const keptByBrowsers = 40;

function browserAddress() {
  const { historyRoot } = config;
  if (location.hash || !historyRoot) return location.hash.replace(/^#\/?/, '');
  return location.pathname.slice(historyRoot.length) + location.search;
}

function urlOf(address: string) {
  const { historyRoot } = config;
  if (historyRoot) return address ? historyRoot + address : historyRoot.replace(/(.)\/$/, '$1');
  return `${location.pathname}${location.search}${address && '#'}${address}`;
}
