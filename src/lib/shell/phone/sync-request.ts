import { device } from '../../../platform/device';
import { config } from '../../config';
import { vent, type AnyList } from '../../data';
import { hideSpinner, reportFailure, showMessage, showSpinner } from '../../views';
import { setOnline } from '../online';
import { syncService, type SyncOptions } from '../sync-service';

declare module '../../data/bus' {
  interface BusEvents {
    'trigger:app:sync': [collections?: AnyList | AnyList[], options?: SyncOptions];
    'trigger:app:sync:start': [];
    'trigger:app:sync:offline': [];
    'trigger:app:sync:inprogress': [];
    /** The percentage is a text with two decimals, or 0 when nothing is under way. */
    'trigger:app:sync:push:progress': [done: number, total: number, percentage: string | 0];
    'trigger:app:sync:pull:progress': [done: number, total: number, percentage: string | 0];
    /** How many records on the device have changes that the server has not taken, and how many of those it has refused. */
    'trigger:app:sync:unsent': [unsent: number, refused: number];
    'trigger:app:resync': [];
  }
}

export async function requestSync(collections: AnyList | AnyList[] | undefined, options: SyncOptions, showPageAgain: () => unknown) {
  if (!device.isOnline()) return refuseOffline(options);
  if (syncService?.isRunning) return refuseSecond(options);
  if (options.showSpinner) showSpinner();
  vent.trigger('trigger:app:sync:start');
  const hasSucceeded = (await syncService?.sync([collections ?? []].flat(), options).catch(reportFailure)) === true;
  if (hasSucceeded && !config.syncInBackground) showPageAgain();
  if (options.showSpinner) hideSpinner();
  options.onDone?.(hasSucceeded);
}

/** Fetches the whole copy anew. Without a network that is refused: the old one would be gone and nothing could take its place. */
export async function requestResync() {
  if (!device.isOnline()) return refuseOffline({});
  showSpinner('Syncing with server');
  await Promise.resolve(syncService?.resync()).finally(hideSpinner);
  location.reload();
}

function refuseOffline({ silent, onOffline }: SyncOptions) {
  if (!silent) showMessage('alert', 'Sorry, syncing is unavailable while offline!');
  setOnline(false);
  vent.trigger('trigger:app:sync:offline');
  onOffline?.();
}

function refuseSecond({ silent, onInProgress }: SyncOptions) {
  if (!silent) showMessage('message', 'Syncing is already in progress.');
  vent.trigger('trigger:app:sync:inprogress');
  onInProgress?.();
}
