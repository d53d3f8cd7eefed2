import { databaseInMemory, type Database } from '../../../platform/database';
import { keepRecordsOn } from '../../data';
import { openCopy, type Opening } from '../open-copy';
import { remote } from '../remote';
import { perform, unpacked } from '../tables/calls';
import { Store } from '../tables/store';

/** The real store without a thread in between. `around` is what happens to each batch of calls. */
export function tablesIn(database: Database, around = <T>(work: () => T) => work()) {
  const store = new Store(database);
  return remote(packed => unpacked(packed).then(calls => around(() => perform(store, calls))));
}

/** Starts the app on a database, a new one unless it is given. From now on records are kept there. */
export async function startDevice({ database, ...opening }: Partial<Opening> & { database?: Database } = {}) {
  database ??= await databaseInMemory();
  const copy = await openCopy(tablesIn(database), { features: [], owner: 1, mayDrop: () => false, ...opening });
  keepRecordsOn(copy);
  return { database, copy: copy! };
}
