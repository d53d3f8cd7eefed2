import { blank, Refused, type AnyRecord } from '../data';
import { claimsOf, compareIds, hasClaimed, lastStaysText, type Entity, type Id } from '../entity';

/** Refuses a save that takes what another record has and only one may have. Not every server does. */
export async function refuseClaimed(draft: AnyRecord) {
  const { entity } = draft;
  for (const claim of claimsOf(entity, draft.toJSON(), Object.keys(draft.changes()))) {
    // Where the question fails, the save itself tells what is wrong.
    const others = await blank
      .list(entity)
      .fetch({ where: claim.where })
      .catch(() => undefined);
    const owner = others?.models.find(other => !compareIds(other.id, draft.id) && hasClaimed(other.toJSON(), claim));
    if (!owner) continue;
    const message = claim.refusal(owner.displayText);
    throw new Refused(422, { message, errors: { [claim.key]: message } });
  }
}

/** Refuses to delete all records of a kind of which one must stay. The list in view may be searched, and lacks the others then. */
export async function refuseLast(entity: Entity, ids: readonly Id[]) {
  const { lastStays } = entity;
  if (!lastStays) return;
  const { models } = await blank.list(entity).fetch();
  const isGoing = ({ id }: AnyRecord) => ids.some(one => compareIds(one, id));
  const ownerOf = (record: AnyRecord) => (lastStays === true ? 'the site' : record.get(lastStays));
  const provided = new Set(models.filter(record => !isGoing(record)).map(ownerOf));
  const isMissed = models.some(record => isGoing(record) && ownerOf(record) && !provided.has(ownerOf(record)));
  if (isMissed) throw new Refused(409, { message: lastStaysText(entity) });
}
