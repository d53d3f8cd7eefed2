import { device } from '../../platform/device';
import { config } from '../config';
import { Aborted, Emitter, scattered, vent } from '../data';
import { getLogger } from '../log';
import { setOnline } from '../shell';
import type { OfflineCopy, SyncOrder, SyncState } from './offline-copy';
import { SyncDisplay } from './sync-display';

declare module '../data/bus' {
  interface BusEvents {
    'trigger:app:sync:complete': [];
    'trigger:app:sync:complete:partial': [];
    /** A sync was cut off. The records and lists of code outside that were made with `allowAbortXhr` stop reading too. */
    'trigger:xhr:abort:all': [];
  }
}

/** Saves that follow each other closely leave together. */
const afterSave = 300;
const [firstRetry, lastRetry] = [5_000, 300_000];

/** When the copy is synchronised: on request, soon after a save, and again after a failure. */
export class SyncSchedule extends Emitter {
  readonly display: SyncDisplay;
  /** A whole sync is owed: none has come to its end since the start, or since the copy may have fallen behind. */
  private isDue = true;
  private retryIn = firstRetry;
  private timer?: ReturnType<typeof setTimeout>;
  private isStopped = false;

  constructor(
    private readonly copy: OfflineCopy,
    private readonly beforePull: () => Promise<void>,
  ) {
    super();
    this.display = new SyncDisplay(copy);
    this.listenTo(copy, 'saved', () => this.carryOnIn(afterSave));
  }

  async sync(order: SyncOrder = {}) {
    // The person has logged out, and their changes must not leave in the name of the next one.
    if (this.isStopped) return { ...this.copy.state, problem: new Aborted() };
    clearTimeout(this.timer);
    const state = await this.copy.synchronise({ ...order, beforePull: this.beforePull });
    if (this.isStopped) return state;
    if (!order.entities && !order.isPushOnly) this.isDue = !!state.problem;
    this.display.tellRefusals(state.refused);
    if (state.problem) this.failed(state.problem);
    else this.succeeded(order, state);
    return state;
  }

  /** The copy may be behind by the time of the next `carryOn`. */
  owe() {
    this.isDue = true;
  }

  /** Does what is owed, if anything. */
  carryOn() {
    if (config.syncDisabled || this.isStopped || !device.isOnline()) return;
    if (this.copy.isRunning) return void this.copy.idle.then(() => this.carryOnIn(afterSave));
    if (this.isDue) vent.trigger('trigger:app:sync', undefined, { silent: true });
    else if (this.copy.dirtyExists()) void this.sync({ isPushOnly: true });
  }

  stop() {
    this.isStopped = true;
    clearTimeout(this.timer);
    this.stopListening().display.destroy();
  }

  private succeeded({ entities, isPushOnly }: SyncOrder, { refused }: SyncState) {
    // A fault of the server may pass; any other refusal would only be repeated.
    if (refused.some(({ problem }) => problem.status >= 500)) this.retry();
    else this.retryIn = firstRetry;
    if (device.isOnline()) setOnline(true);
    if (entities && this.copy.dirtyExists()) this.carryOnIn(afterSave);
    if (!isPushOnly) vent.trigger(entities ? 'trigger:app:sync:complete:partial' : 'trigger:app:sync:complete');
  }

  /** Plans another try after a failed sync. In a lift the phone may never notice that its network was gone, or is back. */
  private failed(problem: unknown) {
    if (problem instanceof Aborted) {
      getLogger('VESKA.Sync').info('Sync aborted');
      vent.trigger('trigger:xhr:abort:all');
      return;
    }
    getLogger('VESKA.Sync').warn('Sync error', String(problem));
    this.retry();
  }

  private retry() {
    this.carryOnIn(scattered(this.retryIn));
    this.retryIn = Math.min(2 * this.retryIn, lastRetry);
  }

  private carryOnIn(delay: number) {
    clearTimeout(this.timer);
    if (!this.isStopped) this.timer = setTimeout(() => this.carryOn(), delay);
  }
}
