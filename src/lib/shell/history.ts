import { config } from '../config';
import { Emitter, Queue, within } from '../data';
import { backStep, whenBackIsTaken, whenFree, wouldLoseWork } from '../views';

/** What the browser keeps with each entry of its own history. */
interface Entry {
  /** Counts the entries of this page. */
  position: number;
  /** The entry stands for no page: it is there for Back to take while something is open that Back closes. */
  isSpare: boolean;
}

/**
 * The address and the back stack. The stack is the truth and changes at once; the browser's history follows it,
 * so that the browser's own Back and a reload work too. Raises "change" always,
 * and then "arrive" when what the address names is to be shown, "pass" when it only changed.
 */
class AddressHistory extends Emitter {
  /** The addresses that were visited, newest last; never the same twice in a row. */
  readonly savedStates: string[] = [];
  /** The elements that go when an address is shown. The shell knows them. */
  replacedBy: (address: string) => readonly HTMLElement[] = () => [];
  /** A browser drops a step that is still under way when the next change comes. */
  private readonly writes = new Queue();
  private hasStepped?: () => void;
  /** The browser's entry that is shown. */
  private entry: Entry = { position: 0, isSpare: false };

  get address() {
    return this.savedStates.at(-1) ?? browserAddress();
  }
  get canGoBack() {
    return this.savedStates.length > 1;
  }

  start() {
    this.entry = entryIn(history.state) ?? this.entry; // After a reload the older entries are still there.
    history.replaceState(this.entry, '');
    window.addEventListener('popstate', this.followBrowser);
    whenBackIsTaken(() => this.entry.isSpare || this.push(true));
  }

  visit(address: string, { replace = false } = {}) {
    // Beside its own address Back would seem to do nothing.
    if (replace && this.canGoBack && address === this.savedStates.at(-2)) return void this.back();
    const isOther = address !== this.address;
    const isNew = !replace && this.savedStates.length > 0 && isOther;
    if (!isNew) this.savedStates.pop();
    this.remember(address);
    // Below a spare entry lies the page's own. Left as it is, Back would lead to the address that is replaced here.
    const isBelow = !isNew && isOther && this.entry.isSpare;
    if (isBelow) this.stepBack(1);
    if (isNew && !this.entry.isSpare) this.push(false);
    else this.write('replaceState', { ...this.entry, isSpare: this.entry.isSpare && !isNew });
    if (isBelow) this.push(true); // Or Forward would lead to the old one.
    this.trigger('change');
  }

  /** Shows what an address names, once nothing that was entered would be lost by it. */
  go(address: string, options?: { replace?: boolean }) {
    whenFree(this.replacedBy(address), () => {
      this.visit(address, options);
      this.trigger('arrive', address);
    });
  }

  /** What a Back button does. Returns false when there is nothing to go back from. */
  goBack() {
    const [step, before] = [backStep(), this.savedStates.at(-2)];
    const { address } = this;
    if (step) step();
    else if (before === undefined) return false;
    // A save that was waited for may have led on by itself.
    else whenFree(this.replacedBy(before), () => this.address === address && this.trigger('arrive', this.back()));
    return true;
  }

  /** Takes the newest address off the stack and answers the one before it. */
  back() {
    this.savedStates.pop();
    const steps = Math.min(this.entry.isSpare ? 2 : 1, this.entry.position); // One further would leave the app.
    this.stepBack(steps);
    this.visit(this.address, { replace: true });
    return this.address;
  }

  /** Only the present address stays. */
  forget() {
    this.savedStates.splice(0, this.savedStates.length - 1);
    this.trigger('change');
  }

  private readonly followBrowser = ({ state }: PopStateEvent) => {
    if (this.hasStepped) return this.hasStepped();
    const address = browserAddress();
    const known = entryIn(state);
    const entry = known ?? this.entryOfLink(address);
    const steps = entry.position - this.entry.position;
    const stepBack = steps < 0 && backStep();
    if (stepBack) {
      this.catchUp();
      return stepBack();
    }
    if (steps === -1 && this.entry.isSpare) {
      this.entry = entry;
      return history.back();
    }
    const parts = this.replacedBy(address);
    if (!wouldLoseWork(parts)) return this.follow(address, entry);
    this.catchUp();
    whenFree(parts, () => {
      if (!known) return this.go(address);
      // Not before the browser is back here.
      void this.writes.run(() => {
        const way = entry.position - this.entry.position;
        if (way) history.go(way); // Without a way it would load the page anew.
      });
    });
  };

  /** The entry that the browser has made for a link that somebody has followed. */
  private entryOfLink(address: string): Entry {
    // Pressed again, the link may lead to where the browser is already. Its entry takes the place of the one before.
    if (location.href === new URL(urlOf(this.address), location.href).href) return this.entry;
    return { position: this.entry.position + 1, isSpare: address === this.address }; // Back would seem to do nothing.
  }

  private follow(address: string, entry: Entry) {
    // What was visited later does not lie behind this address. After a reload only the browser knows what does.
    if (entry.position < this.entry.position) this.savedStates.splice(this.savedStates.lastIndexOf(address, -2) + 1);
    this.remember(address);
    this.entry = entry;
    this.visit(address, { replace: true });
    this.trigger('arrive', address);
  }

  /** Goes back in the browser's history alone, to an entry that stands for a page. */
  private stepBack(steps: number) {
    this.entry = { position: this.entry.position - steps, isSpare: false };
    if (steps) this.catchUp();
  }

  /** Takes the browser to the entry that the app stands at. The page stays as it is. */
  private catchUp() {
    const { position } = this.entry;
    void this.writes.run(() => this.stepTo(position));
  }

  private remember(address: string) {
    if (address !== this.savedStates.at(-1)) this.savedStates.push(address);
  }

  private push(isSpare: boolean) {
    this.write('pushState', { position: this.entry.position + 1, isSpare });
  }

  private write(how: 'pushState' | 'replaceState', entry: Entry) {
    const url = urlOf(this.address);
    this.entry = entry;
    void this.writes.run(() => history[how](entry, '', url));
  }

  /**
   * Somebody who presses Back meanwhile leads elsewhere, or stops the step: it is tried again.
   * Not for long, since browsers forget all but the newest fifty entries, and say nothing when there is none to go to.
   */
  private async stepTo(position: number) {
    for (let tries = 0; tries < 4; tries++) {
      const steps = position - (entryIn(history.state)?.position ?? position + 1); // A link that was followed has left none.
      if (!steps) break;
      await within(
        500,
        new Promise<void>(done => {
          this.hasStepped = done;
          history.go(steps);
        }),
      );
    }
    this.hasStepped = undefined;
  }
}

export const addressHistory = /* @__PURE__ */ new AddressHistory();

/** Nothing for a state that somebody else has left there, such as the page's own scripts. */
const entryIn = (state: Partial<Entry> | null) => (typeof state?.position === 'number' ? (state as Entry) : undefined);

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
