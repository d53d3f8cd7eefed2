import type { Entity } from '../../../src/lib/entity';
import { storedEntities, updateRow, type Caller } from '../../records';
import { column, sql, tableOf } from '../../sql';

/** The links that people have entered lead on to a page that has got another address: quick links, those after a welfare answer, those in texts. */
export function followPage({ database, server }: Caller, from: string, to: string) {
  const [old, present] = [`/${encodeURI(from)}`, `/${encodeURI(to)}`];
  for (const entity of storedEntities()) {
    for (const key of linkingFields(entity)) {
      const linking = sql`SELECT id, ${column(key)} AS text FROM ${tableOf(entity)} WHERE instr(${column(key)}, ${old})`;
      for (const { id, text } of database.all(linking)) {
        const change = { [key]: text.replace(linkTo(old), () => present) };
        if (change[key] === text) continue;
        // Devices fetch a page whose tile is saved. Of a post that is saved its readers might hear.
        if (entity.tile) server.records(entity.name).store(change, id);
        else updateRow(database, entity, id, change);
      }
    }
  }
}

const linkingFields = ({ fields }: Entity) =>
  Object.keys(fields).filter(key => {
    const { pattern, kind, computed, controlOptions } = fields[key]!;
    return pattern === 'link' || controlOptions?.isMarkup || (kind === 'richText' && !computed);
  });

/** As a whole value, or in the markup of a text. "/rooms/prices" is another page than "/rooms". */
const linkTo = (address: string) => new RegExp(`(?<=^|href=")${address.replace(/[^\w/%-]/g, '\\$&')}(?=$|["#?])`, 'g');
