import { device } from '../../platform/device';
import { tabStorage } from '../../platform/storages';
import { config } from '../config';
import { Refused, vent } from '../data';
import type { Id } from '../entity';
import { getLogger } from '../log';
import { isSignedIn } from '../session';
import { features } from '../shell';
import { confirm, showMessage } from '../views';
import type { OfflineCopy } from './offline-copy';
import { openCopy } from './open-copy';
import { connectTo, type Connection } from './remote';

declare module '../data/bus' {
  interface BusEvents {
    'trigger:app:databaseReady': [];
  }
}

export interface Whose {
  owner: Id;
  site: string;
}

export interface SiteDatabase {
  /** Also support may want a file whose records cannot be used. */
  connection: Connection;
  copy?: OfflineCopy;
  /** Why there is no copy. */
  absence?: string;
}

export const siteFileOf = (site: string) => `${config.appName}-${site}.db`;

/** Opens the device's copy, and never fails: without a copy the app works with the server alone, and says so once. */
export async function initDatabase({ owner, site }: Whose, { afresh = false } = {}): Promise<SiteDatabase> {
  const name = siteFileOf(site);
  getLogger('VESKA.Database').info(`Opening database "${name}"`);
  const connection = connectTo({ name, afresh });
  try {
    const copy = await openCopy(connection.tables, { features, owner, mayDrop });
    if (copy) vent.trigger('trigger:app:databaseReady');
    if (copy) return { connection, copy };
    connection.close();
    return { connection, absence: tellOnce('Somebody else has unsent work on this device, so the app works only with a connection.') };
  } catch (problem) {
    getLogger('VESKA.Database').warn(`Failed to open database "${name}"`, problem);
    // A browser cannot fetch SQLite without a network, and the title bar has said so already.
    const isQuiet = !device.isOnline() && !device.isNative;
    // Nobody has stored anything yet: who has just answered a question would take it for that.
    const isFull = problem instanceof Refused && problem.status === 507;
    if (isFull) return { connection, absence: tellOnce('This device may be full, so the app works only with a connection.') };
    if (problem instanceof Refused) return { connection, absence: tellOnce(problem.message) };
    const absence = 'The local database could not be initialized. Please contact support.';
    if (!isQuiet) showMessage('error', absence);
    return { connection, absence };
  }
}

function mayDrop(work: string) {
  const question = `Somebody else has changes to ${work} on this device that were never sent. They can send them by logging in here again.`;
  return isSignedIn() && confirm(`${question}\n\nDelete their changes?`, { title: 'Unsent Changes', warning: true });
}

/** A reload of the same tab does not say it again. */
function tellOnce(text: string) {
  if (tabStorage.getItem('VESKA.onlineOnly') !== text) showMessage('message', text);
  tabStorage.setItem('VESKA.onlineOnly', text);
  return text;
}
