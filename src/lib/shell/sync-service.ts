import type { AnyList } from '../data';
import { session, type RunningSync } from '../session';
import type { AnyView } from '../views';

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
