/*
 * Turns the question of which records a caller may see into SQL conditions. The signed-in scopes
 * compare a record with the caller's user or member id. The public ones follow what is published,
 * from pages to content areas to placed tiles to tile records, nesting one condition in the next
 * as a subselect. For uploads, both kinds ask which readable records they are attached to.
 */
import { relationOf, type Entity } from '../../src/lib/entity';
import type { ServerFeature } from '../feature';
import { pairsOf, relationsTo, type Caller } from '../records';
import { allOf, always, anyOf, column, raw, sql, tableOf } from '../sql';

export const scopes: ServerFeature['scopes'] = {
  signedIn: () => always,

  // The first match decides: an upload is judged by its attachments even if it has a member_id,
  // and member_id wins over user_id. An entity that fits no line gets undefined instead of a
  // condition.
  self({ user, member }, entity, caller) {
    if (entity.name === 'Core.User') return sql`id = ${user}`;
    if (entity.name === 'Core.Member') return sql`id = ${member}`;
    if (isUpload(entity)) return attachedToWhatIsSeen(entity, caller);
    if (relationOf(entity, 'member_id')) return sql`member_id = ${member}`;
    if (relationOf(entity, 'user_id')) return sql`user_id = ${user}`;
  },
};

export const publicScopes: ServerFeature['publicScopes'] = {
  everybody: () => always,

  published(entity, caller) {
    if (entity.name === 'Core.Page') return publishedPages(caller);
    if (entity.name === 'Core.PageTile') return inPublishedArea(caller);
    if (entity.name === 'Core.ContentArea') return sql`id IN ${publishedAreas(caller)}`;
    if (entity.tile) return sql`page_tile_id IS NULL OR page_tile_id IN ${publishedPlaces(caller)}`;
    if (isUpload(entity)) return anyOf([sql`plugin_id IS NOT NULL`, attachedToWhatIsSeen(entity, caller)]);
    return sql`is_active = 1`;
  },
};

export const audiences: ServerFeature['audiences'] = {
  members: () => true,
  administrators: person => person.isAdministrator,
};

/** A scheme that no feature knows lets nobody in. */
export function publishedPages({ person, server }: Caller) {
  const all = server.features.flatMap(feature => Object.entries(feature.audiences ?? {}));
  // With the two audiences above, a signed-in person who is no administrator gets ['members'], an
  // administrator gets every name and a visitor none.
  const theirs = all.filter(([, includes]) => person && (person.isAdministrator || includes(person))).map(([name]) => name);
  return sql`is_active = 1 AND coalesce(security_scheme, '') IN ${['', 'public', ...theirs]}`;
}

const inPublishedArea = (caller: Caller) => sql`content_area_id IN ${publishedAreas(caller)}`;

/**
 * Areas of layouts and plugins count as published without a condition; only those of pages depend
 * on their page.
 */
const publishedAreas = (caller: Caller) => sql`(
  SELECT content_area_id FROM ${tableOf('Core.Page')} WHERE ${publishedPages(caller)}
  UNION SELECT content_area_id FROM ${tableOf('Core.Layout')}
  UNION SELECT content_area_id FROM ${tableOf('Core.Plugin')})`;

const publishedPlaces = (caller: Caller) => sql`(SELECT id FROM ${tableOf('Core.PageTile')} WHERE ${inPublishedArea(caller)})`;

const isUpload = ({ name }: Entity) => name === 'Core.Image' || name === 'Core.File';

/** So a copy of a record may point at the same picture. */
function attachedToWhatIsSeen(entity: Entity, caller: Caller) {
  const ways = relationsTo(entity).filter(({ owner, field }) => field.attached && caller.grants(owner, 'read').length);
  return anyOf(ways.map(({ owner, key }) => {
    const { place, table, own, other } = pairsOf(owner, key);
    // This is a condition on the owner's rows. It applies directly if the pairs stand in the
    // owner's own table ('here'); otherwise it first has to pick the owners by id.
    const seen = caller.reads(owner, [key]);
    const owners = place === 'here' ? seen : sql`${column(own)} IN (SELECT id FROM ${tableOf(owner)} WHERE ${seen})`;
    // A NULL among the selected ids would turn IN from false into NULL for an id that does not
    // match.
    return sql`id IN (SELECT ${column(other)} FROM ${raw(table)} WHERE ${allOf([sql`${column(other)} IS NOT NULL`, owners])})`;
  }));
}
