/*
 * Listens on `vent` for the progress of single requests and, while `session.sync` is running,
 * announces it there again as progress of the whole sync, with the current transfer counted as a
 * fraction of one step.
 */
import type { Transfer } from '../../platform/http';
import { config } from '../config';
import { vent } from '../data';
import { getLogger } from '../log';
import { session } from '../session';

/** A step of a sync may be one long transfer; the bar moves on while it runs. */
export function followSyncTransfers() {
  // Taking the same function off first keeps a second call from reporting every transfer twice.
  vent.off('trigger:request:progress', reportProgress).on('trigger:request:progress', reportProgress);
}

function reportProgress(_activity: unknown, transfer: Transfer) {
  const isPull = transfer.direction === 'download';
  const worthShowing = isPull ? config.showXhrDownloadProgress : config.showXhrUploadProgress;
  const { isRunning, progress } = session.sync ?? {};
  // An undefined limit turns this direction off, and a transfer must be larger than its limit to
  // count. A missing or zero `progress.total` ends here too, before it is divided by.
  if (!isRunning || !progress?.total || worthShowing === undefined || transfer.total <= worthShowing) return;

  const way = isPull ? 'pull' : 'push';
  // With 3 of 10 steps done and 50 of 200 loaded, this is 3.25 and the percentage "32.50". The
  // event still carries the whole 3; only the percentage holds the fraction.
  const processed = progress.processed + transfer.loaded / transfer.total;
  const percent = ((100 * processed) / progress.total).toFixed(2);
  getLogger('VESKA.Session').debug(`Sync Progress (${way}): ${percent}% (${processed.toFixed(2)}/${progress.total})`);
  vent.trigger(`trigger:app:sync:${way}:progress`, progress.processed, progress.total, percent);
}
