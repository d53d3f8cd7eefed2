import { openDatabase, type DatabaseFile } from '../../../platform/database';
import { failed, perform, unpacked, type Call } from './calls';
import { Store } from './store';

let opening: Promise<Store>;
let answered = Promise.resolve();

// The first message names the file, all others are calls, which are answered in their order.
addEventListener('message', ({ data }: MessageEvent<DatabaseFile | Call>) => {
  if (Array.isArray(data)) answered = answered.then(() => answer(data as Call)).then(outcome => postMessage(outcome));
  else opening = openDatabase(data as DatabaseFile).then(database => new Store(database));
});

/** A file that does not open is the answer to every call. */
const answer = (call: Call) => opening.then(async store => perform(store, await unpacked(call))).catch(failed);
