/*
 * Adds access rules for submissions about room changes, mails a document's answers on request, and
 * seeds the page and the check-in. A submission falls in scope when its content area belongs to a
 * version of a room change document and its room change is one the caller may read. A version's
 * kind is looked up on the row its instance_id names, or on the row itself where that is null.
 */
import type { EntityRules } from '../../records';
import { sql, tableOf } from '../../sql';
import { answersOf, submissionsAbout } from '../../core/documents';
import { adminPage, hostedTile } from '../../core/site/administration';
import type { Host } from '../host';
import { seedCheckIn } from './check-in';

const administration = '/admin/examples/documents';

/** Of all versions: each keeps the kind that its document had when it was made. */
const roomChangeAreas = () => sql`
  SELECT version.content_area_id FROM ${tableOf('Core.Document')} AS version
  JOIN ${tableOf('Core.Document')} AS document ON document.id = coalesce(version.instance_id, version.id)
  WHERE document.entity_name = 'RoomChange'`;

const emailRules: EntityRules = {
  goesWith: ['submission_id'],
  // On creation the sender is overwritten with the person who asks, so a user id in the request
  // has no effect.
  beforeSave({ values, before }, { person }) {
    if (!before) values.user_id = person?.user;
  },
  // Mails only on creation, so a later edit of the row sends nothing again. The answers are
  // fetched on behalf of the caller, one "name: text" line for each.
  afterSave({ values: { submission_id, name, email }, before }, caller) {
    if (before) return;
    const lines = answersOf(caller, submission_id).map(answer => `${answer.name}: ${answer.text}`);
    caller.server.outbox.put({ kind: 'mail', to: email, subject: 'A document for you', body: `Dear ${name},\n\n${lines.join('\n')}` });
  },
};

export const documents: Host = {
  name: 'Documents',
  about: 'The check-in after a room change: every kind of question, slides that follow the answers, and no need for a connection.',
  links: [
    { text: 'On the portal', address: '/examples/documents' },
    { text: 'In the app', address: '/app/#examples_room_change_documents_tile' },
    { text: 'Make and read them', address: administration, isForAdministrators: true },
  ],
  routes(server) {
    server.app.get(administration, c => adminPage(server, c, 'Documents', hostedTile('examples_room_change_document_settings_tile', {})));
  },
  scopes: {
    /** Submissions that were made for a room change which the person may see. */
    ofRoomChange: (_person, _entity, caller) => sql`
      content_area_id IN (${roomChangeAreas()})
      AND entity_id IN (SELECT id FROM ${tableOf('Examples.RoomChange')} WHERE ${caller.reads('Examples.RoomChange')})`,
  },
  entities: {
    'Core.Submission': {
      access: { read: ['ofRoomChange'], write: { ofRoomChange: 'all' } },
      ...submissionsAbout('Examples.RoomChange', roomChangeAreas),
    },
    'Examples.SubmissionEmail': emailRules,
  },
  seed(seed) {
    const page = { name: 'Documents', slug: 'examples/documents', show: 0, security_scheme: 'members' };
    seed.page(page, [{ tile: 'Examples.RoomChangeDocumentsTile' }]);
    // Needs a room change in the database, to which the sample submission is tied.
    seedCheckIn(seed);
  },
};
