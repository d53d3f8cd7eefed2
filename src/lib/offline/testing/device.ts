import { databaseInMemory, type Database } from '../../../platform/database';
import { keepRecordsOn } from '../../data';
import { openCopy, type Opening } from '../open-copy';
import { remote } from '../remote';
import { perform, unpacked } from '../tables/calls';
import { Store } from '../tables/store';

/** The real store without a thread in between. `around` is what happens to each call. */
export function tablesIn(database: Database, around = <T>(work: () => T) => work()) {
  const store = new Store(database);
  let answered: Promise<unknown> = Promise.resolve();
  return remote(packed => {
    const outcome = answered.then(() => unpacked(packed)).then(call => around(() => perform(store, call)));
    answered = Promise.allSettled([outcome]);
    return outcome;
  });
}

/** Starts the app on a database, a new one unless it is given. From now on records are kept there. */
export async function startDevice({ database, ...opening }: Partial<Opening> & { database?: Database } = {}) {
  database ??= await databaseInMemory();
  const copy = await openCopy(tablesIn(database), { features: [], owner: 1, mayDrop: () => false, ...opening });
  keepRecordsOn(copy);
  return { database, copy: copy! };
}
