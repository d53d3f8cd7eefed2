import { blank, pagedListOf, Refused, unlessRefused, type AnyRecord } from '../data';
import { compareIds, inUseText, isOn, lastStaysText, lockOutText, relationOf, relationsTo, siteMarkOf, type Entity } from '../entity';
import { isOwnAccount } from '../session';
import { loadLateDefinitions } from '../shell';

/** Refuses to delete what others rely on, and the person who asks. Not every server does. */
export async function refuseDeletion(entity: Entity, records: readonly AnyRecord[]) {
  if (records.some(isOwnAccount)) throw conflict(lockOutText);
  for (const record of records) {
    const mark = siteMarkOf(entity, record.attributes);
    if (mark) throw conflict(inUseText(entity, record.displayText, mark));
  }
  await refuseLast(entity, records);
  await refuseUsed(entity, records);
}

/** Refuses a save with which the person who is signed in would switch themselves off. Not every server does. */
export function refuseLockOut(draft: AnyRecord) {
  const member = relationOf(draft.entity, 'member_id') && (draft.related('member_id') as AnyRecord | null);
  const isSwitchedOff = (one: AnyRecord) => isOwnAccount(one) && one.changedKeys().includes('active') && !isOn(one.get('active'));
  if ([draft, member].some(one => one && isSwitchedOff(one))) throw conflict(lockOutText);
}

/** Refuses to delete all records of a kind of which one must stay. The list in view may be searched, and lacks the others then. */
async function refuseLast(entity: Entity, records: readonly AnyRecord[]) {
  const { lastStays } = entity;
  if (!lastStays) return;
  const { models } = await blank.list(entity).fetch();
  const isGoing = ({ id }: AnyRecord) => records.some(one => compareIds(one.id, id));
  const ownerOf = (record: AnyRecord) => (lastStays === true ? 'the site' : record.get(lastStays));
  const provided = new Set(models.filter(record => !isGoing(record)).map(ownerOf));
  const isMissed = models.some(record => isGoing(record) && ownerOf(record) && !provided.has(ownerOf(record)));
  if (isMissed) throw conflict(lastStaysText(entity));
}

/** Refuses to delete what another record needs, and names one. A server that does not know such a question answers for itself. */
async function refuseUsed(entity: Entity, records: readonly AnyRecord[]) {
  await loadLateDefinitions();
  const needing = relationsTo(entity).filter(({ field }) => field.keeps);
  await Promise.all(
    needing.map(async ({ owner, key, field }) => {
      const where = { [key]: records.map(({ id }) => id) };
      const found = await pagedListOf(owner.name, { pageSize: 1 }).fetch({ where }).catch(unlessRefused);
      for (const user of (found?.models ?? []) as readonly AnyRecord[]) {
        // A filter that the server does not know finds anybody.
        const used = records.find(({ id }) => compareIds(id, user.get(key)));
        if (used) throw conflict(inUseText(entity, used.displayText, field.keeps!, user.text(owner.display ?? 'id')));
      }
    }),
  );
}

const conflict = (message: string) => new Refused(409, { message });
