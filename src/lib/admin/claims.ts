import { blank, Refused, type AnyRecord } from '../data';
import { claimsOf, compareIds, dutiesOf, hasClaimed, lastStaysText, type Claim, type Entity, type Id } from '../entity';

/** Refuses a save that takes what another record has and only one may have, or gives up what one must have. Not every server does. */
export async function refuseClaimed(draft: AnyRecord) {
  const { entity } = draft;
  const changed = Object.keys(draft.changes());
  for (const claim of claimsOf(entity, draft.toJSON(), changed)) {
    const owner = (await ownersOf(entity, claim)).find(other => !compareIds(other.id, draft.id));
    if (owner) refuse(claim, owner);
  }
  const givenUp = dutiesOf(entity).filter(({ key }) => changed.includes(key) && !Number(draft.get(key)));
  if (draft.id) await refuseLoss(entity, [draft.id], givenUp);
}

/** After a save: takes from others what only this record may have now, where the server has not done so. */
export async function takeOver(record: AnyRecord) {
  for (const duty of dutiesOf(record.entity).filter(({ key }) => Number(record.get(key)))) {
    const others = (await ownersOf(record.entity, duty)).filter(({ id }) => !compareIds(id, record.id));
    for (const other of others) await other.update({ [duty.key]: 0 });
  }
}

/** Refuses to delete all records of a kind of which one must stay. The list in view may be searched, and lacks the others then. */
export async function refuseLast(entity: Entity, ids: readonly Id[]) {
  await refuseLoss(entity, ids, dutiesOf(entity));
  if (!entity.lastStays) return;
  const { models } = await blank.list(entity).fetch();
  const isLeft = models.some(({ id }) => !isAmong(ids, id));
  if (!isLeft) throw new Refused(409, { message: lastStaysText(entity) });
}

async function refuseLoss(entity: Entity, ids: readonly Id[], duties: readonly Claim[]) {
  for (const duty of duties) {
    const owners = await ownersOf(entity, duty);
    if (owners[0] && owners.every(({ id }) => isAmong(ids, id))) refuse(duty, owners[0]);
  }
}

/** Where the question fails, the save itself tells what is wrong. */
async function ownersOf(entity: Entity, claim: Claim) {
  const found = await blank
    .list(entity)
    .fetch({ where: claim.where })
    .catch(() => undefined);
  return found?.models.filter(record => hasClaimed(record.toJSON(), claim)) ?? [];
}

function refuse({ key, refusal }: Claim, owner: AnyRecord): never {
  const message = refusal(owner.displayText);
  throw new Refused(422, { message, errors: { [key]: message } });
}

const isAmong = (ids: readonly Id[], id?: Id) => ids.some(one => compareIds(one, id));
