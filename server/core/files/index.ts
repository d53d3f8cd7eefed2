/*
 * Decides which images and files a caller may read, and ties the upload rules, the routes and the
 * cleanup of every minute to the server. Readability is borrowed: both scopes look for a record
 * that the caller may read and that has the upload attached.
 */
import type { Entity } from '../../../src/lib/entity';
import type { ServerFeature } from '../../feature';
import { pairsOf, relationsTo, type Caller } from '../../records';
import { allOf, anyOf, column, raw, sql, tableOf } from '../../sql';
import { attachmentsTable, removeLeftovers } from './leftovers';
import { pictureRemovalRules, serveUploads, takeImages, uploadRules } from './uploads';

const printed = {
  'House rules.txt': 'Quiet from ten. Guests sign in at the desk. The kitchen closes at midnight.',
  'Room checklist.txt': 'Bed, desk, chair, lamp, blind, heater, two keys.',
};

export const files: ServerFeature = {
  tables: attachmentsTable,
  scopes: {
    self: (_person, entity, caller) => (isUpload(entity) ? attachedToWhatIsSeen(entity, caller) : undefined),
  },
  publicScopes: {
    // A `plugin_id` alone makes an upload readable here, with no record pointing at it, so the
    // upload rules must not take that field from a sender.
    published: (entity, caller) =>
      isUpload(entity) ? anyOf([sql`plugin_id IS NOT NULL`, attachedToWhatIsSeen(entity, caller)]) : undefined,
  },
  entities: {
    'Core.Image': uploadRules('Core.Image', 'img'),
    'Core.File': uploadRules('Core.File', 'files'),
  },
  everyEntity: pictureRemovalRules,
  everyMinute: removeLeftovers,
  routes(server) {
    serveUploads(server);
    takeImages(server);
  },
  seed(seed) {
    const data = (text: string) => `data:text/plain;base64,${Buffer.from(text).toString('base64')}`;
    const ids = Object.entries(printed).map(([name, text]) => seed.save('Core.File', { name, data: data(text) }).id);
    seed.save('Core.FileGroup', { title: 'Printed at the desk', files: ids });
  },
};

const isUpload = ({ name }: Entity) => name === 'Core.Image' || name === 'Core.File';

/** SQL condition on uploads: some record that the caller may read points at it. So a copy of a record may point at the same picture. */
function attachedToWhatIsSeen(entity: Entity, caller: Caller) {
  // Only relations marked as attached pass on the right to read, and only from owners that the
  // caller has some grant to read.
  const ways = relationsTo(entity).filter(({ owner, field }) => field.attached && caller.grants(owner, 'read').length);
  return anyOf(
    ways.map(({ owner, key }) => {
      const { place, table, own, other } = pairsOf(owner, key);
      const seen = caller.reads(owner, [key]);
      // When the key stands in the owner's own table, the condition applies to its rows directly.
      // Otherwise the linking table is narrowed to owners that the caller may read.
      const owners = place === 'here' ? seen : sql`${column(own)} IN (SELECT id FROM ${tableOf(owner)} WHERE ${seen})`;
      // A NULL among the ids would make `IN` answer NULL instead of false for an upload that is
      // not found.
      return sql`id IN (SELECT ${column(other)} FROM ${raw(table)} WHERE ${allOf([sql`${column(other)} IS NOT NULL`, owners])})`;
    }),
  );
}
