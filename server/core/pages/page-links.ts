import type { Entity } from '../../../src/lib/entity';
import { storedEntities, updateRow, type Caller } from '../../records';
import { column, sql, tableOf } from '../../sql';

/** The links to a page that people have entered: in menus, among quick links, after a welfare answer, in texts. Each with its record and field. */
export function linksTo(caller: Caller, slug: string) {
  const address = addressOf(caller, slug);
  return storedEntities().flatMap(entity =>
    linkingFields(entity).flatMap(key =>
      caller.database
        .all(sql`SELECT * FROM ${tableOf(entity)} WHERE ${column(key)} IS NOT NULL`)
        .filter(row => row[key].search(address) >= 0)
        .map(row => ({ entity, key, row })),
    ),
  );
}

/** Returns a record that shows an uploaded file in a text, or links to it. No other file has this name. */
export function firstNaming({ database }: Caller, file: string) {
  for (const entity of storedEntities())
    for (const key of linkingFields(entity)) {
      const [id] = database.column(sql`SELECT id FROM ${tableOf(entity)} WHERE instr(${column(key)}, ${file}) LIMIT 1`);
      if (id) return { entity, id };
    }
}

/** Makes the links to a page follow it to another address. */
export function moveLinks(caller: Caller, from: string, to: string) {
  for (const { entity, key, row } of linksTo(caller, from)) {
    const change = { [key]: row[key].replace(addressOf(caller, from), () => `/${encodeURI(to)}`) };
    // Devices fetch a page whose tile is saved. Of a post that is saved its readers might hear.
    if (entity.tile) caller.server.records(entity.name).store(change, row.id);
    else updateRow(caller.database, entity, row.id, change);
  }
}

const linkingFields = ({ fields }: Entity) =>
  Object.keys(fields).filter(key => {
    const { pattern, kind, computed, controlOptions } = fields[key]!;
    return !computed && (key === 'url' || pattern === 'url' || pattern === 'link' || kind === 'richText' || controlOptions?.isMarkup);
  });

/**
 * As a whole value, or in the markup of a text; menus have it unencoded. "/rooms/prices" is another page than "/rooms".
 * The site may stand in front, by http or https: people copy a page's address from their browser, and some fields take no shorter one.
 */
function addressOf({ request }: Caller, slug: string) {
  const host = request ? new URL(request.req.url).host : '';
  const [site, ...spellings] = [host, slug, encodeURI(slug)].map(text => text.replace(/[^\w/%-]/g, '\\$&'));
  return new RegExp(`(?<=(?:^|href=["'])(?:https?://${site})?)/(?:${spellings.join('|')})(?=$|["'#?])`, 'gi');
}
