/*
 * Turns what the copy reports about a sync into events on the bus, a spinner and a device that
 * stays awake. It remembers the last step count and the direction of the running sync: the count
 * is the base to which a single transfer adds its fraction, and a change of direction to or from
 * none marks the start and end. Refusals are not picked up from the copy's events; the caller
 * hands them in after a sync.
 */
import { device } from '../../platform/device';
import type { Transfer } from '../../platform/http';
import { config } from '../config';
import { Emitter, vent } from '../data';
import { getLogger } from '../log';
import { refusalText } from '../session';
import { hideSpinner, showMessage, showSpinner } from '../views';
import type { OfflineCopy, SyncState } from './offline-copy';
import type { Refusal } from './push';

/** Lets the app follow a sync: bar and button, spinner, a screen that stays on, and a word about what was refused. */
export class SyncDisplay extends Emitter {
  private progress = { processed: 0, total: 0 };
  private way: SyncState['way'];
  private awake?: Promise<() => void>;
  private readonly told = new Set<string>();

  constructor(copy: OfflineCopy) {
    super();
    this.listenTo(copy, 'progress', this.showProgress);
    this.listenTo(copy, 'change', this.showState);
    this.listenTo(vent, 'trigger:request:progress', this.showTransfer);
    // Catches up with a sync that is already running, and announces the unsent count without
    // waiting for a change.
    this.showState(copy.state);
  }

  /** Each is told once, however often it is tried again; but whoever asks for a sync hears how it went. */
  tellRefusals(refused: readonly Refusal[], { again = false } = {}) {
    // The numbers in `changes` rise with a further edit, so a record that is edited and refused
    // again counts as news.
    const marks = refused.map(({ change }) => JSON.stringify([change.cid, change.changes]));
    const news = refused.find((_, position) => again || !this.told.has(marks[position]!));
    for (const mark of marks) this.told.add(mark);
    // At most one message per call, for the first that is news, though all were marked as told
    // above.
    if (news) showMessage('error', `${refusalText(news.problem)}\nYour change is kept on this device, under Support.`);
  }

  destroy() {
    this.stopListening();
    // A state without a direction ends a sync that is still shown, which hides the spinner and
    // lets the device sleep.
    this.showState({ unsent: {}, refused: [] });
  }

  private showProgress(way: 'push' | 'pull', processed: number, total: number) {
    const percentage = total ? ((100 * processed) / total).toFixed(2) : 0;
    this.progress = { processed, total };
    getLogger('VESKA.Sync').trace(`Sync Progress (${way}): ${percentage}% (${processed}/${total})`);
    vent.trigger(`trigger:app:sync:${way}:progress`, processed, total, percentage);
  }

  /** A step of a sync may be one long transfer; the bar moves on while it runs. */
  private showTransfer(_activity: unknown, transfer: Transfer) {
    const isPull = transfer.direction === 'download';
    const worthShowing = isPull ? config.showXhrDownloadProgress : config.showXhrUploadProgress;
    const { processed, total } = this.progress;
    // Nothing moves outside a sync, before the steps are known, or for a direction without a
    // limit.
    if (!this.way || !total || worthShowing === undefined || transfer.total <= worthShowing) return;
    const way = isPull ? 'pull' : 'push';
    // The transfer counts as a fraction of one step: with 3 of 5 done and a quarter loaded, 3.25
    // of 5 gives 65.00. The event still carries 3 and 5; only the percentage moves.
    const done = processed + transfer.loaded / transfer.total;
    const percentage = ((100 * done) / total).toFixed(2);
    getLogger('VESKA.Session').debug(`Sync Progress (${way}): ${percentage}% (${done.toFixed(2)}/${total})`);
    vent.trigger(`trigger:app:sync:${way}:progress`, processed, total, percentage);
  }

  private showState({ way, unsent, refused }: SyncState) {
    // Compared with the former direction, so this must come before it is overwritten. Going from
    // push to pull is neither a start nor an end, and the spinner stays.
    if (way && !this.way) this.begin();
    if (this.way && !way) this.end(this.way);
    this.way = way;
    vent.trigger(
      'trigger:app:sync:unsent',
      Object.values(unsent).reduce((sum, count) => sum + count, 0),
      refused.length,
    );
  }

  private begin() {
    this.awake = device.keepAwake();
    if (!config.syncInBackground) showSpinner('Syncing with server');
  }

  private end(way: 'push' | 'pull') {
    // Waits for the promise, so that a sync that ends before the device has confirmed still
    // releases it.
    void this.awake?.then(release => release());
    if (!config.syncInBackground) hideSpinner();
    // A sync that stopped short sets the bar back to zero; a completed one leaves it full.
    if (this.progress.processed < this.progress.total) this.showProgress(way, 0, 0);
  }
}
