// What stands in the way of a deletion, for the client and the server alike.
import { allEntities, entityOf, type Entity } from './catalogue';
import type { Row } from './fields';
import { labelOf } from './texts';
import { isOn } from './values';

export const lockOutText = 'You cannot switch off or delete yourself. Ask somebody else to do it.';

/** The relations that lead to this entity's table: two entities may be views of the same rows. */
export const relationsTo = ({ table }: Entity) =>
  allEntities().flatMap(owner =>
    owner.relations
      .filter(({ field }) => owner.stored !== false && entityOf(field.to).table === table && !field.computed)
      .map(relation => ({ ...relation, owner })),
  );

/** Says why a record stays, as in "Harbour cannot be deleted while properties belong to it, such as Wattle House." */
export function inUseText({ label }: Entity, name: string, reason: string, example = '') {
  return `${name || `This ${label.toLowerCase()}`} cannot be deleted while ${reason}${example && `, such as ${example}`}.`;
}

/** Returns which mark of the whole site the record has, as in "it is the home page". The site would be without, until another one gets it. */
export function siteMarkOf({ fields, unique = {} }: Entity, row: Row) {
  const mark = Object.entries(unique).find(([key, rule]) => fields[key]!.kind === 'flag' && !rule!.within && isOn(row[key]));
  return mark && `it ${mark[1]!.says}`;
}

export function lastStaysText(entity: Entity) {
  const { label, lastStays } = entity;
  const owner = typeof lastStays === 'string' ? `its ${labelOf(entity, lastStays).toLowerCase()}` : 'the site';
  return `The last ${label.toLowerCase()} cannot be deleted: ${owner} needs one.`;
}
