import { openDatabase, type DatabaseFile } from '../../../platform/database';
import { failed, perform, type Call } from './calls';
import { Store } from './store';

let opening: Promise<Store> | undefined;

// The first message names the file, all others are calls. A file that does not open is the answer to every call.
addEventListener('message', async ({ data }: MessageEvent<DatabaseFile | Call[]>) => {
  if (Array.isArray(data)) postMessage(await opening!.then(store => perform(store, data), problem => data.map(() => failed(problem))));
  else opening = openDatabase(data).then(database => new Store(database));
});
