import { openDatabase, type DatabaseFile } from '../../../platform/database';
import { failed, perform, unpacked, type Call } from './calls';
import { Store } from './store';

let opening: Promise<Store>;
let answered = Promise.resolve();

// The first message names the file, all others are calls, which are answered in their order.
addEventListener('message', ({ data }: MessageEvent<DatabaseFile | Call[]>) => {
  if (Array.isArray(data)) answered = answered.then(() => answer(data)).then(outcomes => postMessage(outcomes));
  else opening = openDatabase(data).then(database => new Store(database));
});

/** A file that does not open is the answer to every call. */
async function answer(calls: readonly Call[]) {
  try {
    return perform(await opening, await unpacked(calls));
  } catch (problem) {
    return calls.map(() => failed(problem));
  }
}
