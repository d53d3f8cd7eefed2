import { compareIds, countOf, findEntity, type Id } from '../entity';
import { OfflineCopy, type SyncState } from './offline-copy';
import type { Tables } from './remote';
import { updateSchema, type Schema } from './upgrade';

export interface Opening {
  features: readonly Schema[];
  /** The user who is signed in. */
  owner: Id;
  /** Asked before somebody else's unsent work is lost. */
  mayDrop(work: string): boolean | Promise<boolean>;
}

/** The tables are one person's. Answers nothing while they hold the unsent work of another, which is never sent under a new name. */
export async function openCopy(tables: Tables, { features, owner, mayDrop }: Opening) {
  await updateSchema(tables, features);
  const [former, unsent] = await Promise.all([tables.recall('owner'), tables.unsent()]);
  if (!compareIds(former, owner)) {
    const hasUnsent = Object.keys(unsent).length > 0;
    if (hasUnsent && !(await mayDrop(unsentText(unsent)))) return;
    if (former || hasUnsent) await tables.empty();
    await tables.remember('owner', owner);
  }
  const copy = new OfflineCopy(tables);
  await copy.count();
  return copy;
}

/** "2 submissions and 1 page" */
export function unsentText(unsent: SyncState['unsent']) {
  const kinds = Object.entries(unsent).map(([name, count]) => countOf(count, findEntity(name)!));
  return new Intl.ListFormat('en-AU').format(kinds);
}
