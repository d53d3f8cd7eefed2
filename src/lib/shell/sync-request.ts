import { device } from '../../platform/device';
import { config } from '../config';
import { vent, type AnyList } from '../data';
import { session, type RunningSync } from '../session';
import { hideSpinner, reportFailure, showMessage, showSpinner, type AnyView } from '../views';
import { setOnline } from './online';

declare module '../data/bus' {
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

/** What the shell asks of the copy on the device. The app runs complete without one. */
export interface SyncService extends RunningSync {
  /** The device is ready, and nobody may be signed in yet. */
  start?(): void;
  /** Opens the site's database: at the start and after each login. Unless it is needed, it lets the first screen go first. */
  open(firstScreen?: Promise<unknown>): Promise<void>;
  /** Sends what is unsent and fetches what is new; no lists means every table. Answers whether all went well, and tells if not. */
  sync(collections: readonly AnyList[], options?: Pick<SyncOptions, 'silent'>): Promise<boolean>;
  /** The app has started, or it or the network is back: what is owed, was cut off or had failed runs now. */
  carryOn(): void;
  /** Throws the copy away and loads it anew. */
  resync(): Promise<void>;
  /** The content of the support dialog. */
  supportView?(): Promise<AnyView | undefined>;
}

export interface SyncOptions {
  /** No message when the sync cannot begin, or the server is not reached. */
  silent?: boolean;
  showSpinner?: boolean;
  onOffline?(): void;
  onInProgress?(): void;
  onDone?(hasSucceeded: boolean): void;
}

export let syncService: SyncService | undefined;

/** Sets what keeps a copy on the device. Called before the app starts, or in a feature's `start`. */
export function syncWith(service: SyncService | undefined) {
  syncService = service;
  session.sync = service;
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
