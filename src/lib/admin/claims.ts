import { blank, Refused, type AnyRecord } from '../data';
import { claimsOf, compareIds, hasClaimed, type Claim } from '../entity';

/** What a save of this record would give it that only one may have. */
export const claimsIn = (draft: AnyRecord) => claimsOf(draft.entity, draft.toJSON(), Object.keys(draft.changes()));

/** Refuses a save that takes what another record has and only one may have. Not every server does. */
export async function refuseClaimed(draft: AnyRecord) {
  for (const claim of claimsIn(draft).filter(({ isMark }) => !isMark)) {
    const [owner] = await othersWith(claim, draft);
    if (!owner) continue;
    const message = claim.refusal(owner.displayText);
    throw new Refused(422, { message, errors: { [claim.key]: message } });
  }
}

/** Takes the marks that a saved record was given from the one that had them. Not every server does. */
export async function passMarks(saved: AnyRecord, claims: readonly Claim[]) {
  for (const mark of claims.filter(({ isMark }) => isMark))
    for (const former of await othersWith(mark, saved)) await former.update({ [mark.key]: 0 });
}

/** None where the question fails: the save itself tells what is wrong. */
async function othersWith(claim: Claim, { id, entity }: AnyRecord) {
  const found = await blank
    .list(entity)
    .fetch({ where: claim.where })
    .catch(() => undefined);
  return (found?.models ?? []).filter(other => !compareIds(other.id, id) && hasClaimed(other.toJSON(), claim));
}
