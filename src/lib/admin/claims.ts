import { blank, Refused, type AnyRecord } from '../data';
import { claimsOf, compareIds, hasClaimed } from '../entity';

/** Refuses a save that takes what another record has and only one may have. Not every server does. */
export async function refuseClaimed(draft: AnyRecord) {
  const { entity } = draft;
  for (const claim of claimsOf(entity, draft.toJSON(), Object.keys(draft.changes()))) {
    const others = await blank.list(entity).fetch({ where: claim.where });
    const owner = others.models.find(other => !compareIds(other.id, draft.id) && hasClaimed(other.toJSON(), claim));
    if (!owner) continue;
    const message = claim.refusal(owner.displayText);
    throw new Refused(422, { message, errors: { [claim.key]: message } });
  }
}
