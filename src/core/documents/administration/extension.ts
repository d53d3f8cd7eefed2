import type { AdminExtension } from '../../../lib/admin';
import { vent, type RecordOf } from '../../../lib/data';
import type { Document } from '../../../lib/documents/versions';
import type { Id, Row } from '../../../lib/entity';
import { asksForEmail, questionChoices, questionsOf } from '../../questions/choices';
import { getDocumentSubmissions, refuseAnsweredDocuments, viewDocumentSubmission } from './submissions';
import { listDocumentVersions } from './versions';

declare module '../../../lib/data/bus' {
  interface BusEvents {
    'core:edit:document:success': [document: Document];
  }
}

const isText = (_: Row, placement: RecordOf<'Core.PageTile'>) =>
  placement.related('tile_type_id')?.get('type') === 'CoreTextFieldQuestionTile';

export default {
  start(admin) {
    admin.tile.on('trigger:showVersionsDocument', (id: Id) => admin.go(`versions/${id}`));
    admin.tile.on('trigger:showDocumentSubmissions', (id: Id) => admin.go(`submissions/${id}`));
  },

  routes: {
    'versions/:id': listDocumentVersions,
    'submissions/:id': getDocumentSubmissions,
    'submission_datas/:id': viewDocumentSubmission,
  },

  rowCommands: [
    { label: 'View Submissions', href: ({ id }, admin) => admin.href(`submissions/${id}`) },
    { label: 'Versions', href: ({ id }, admin) => admin.href(`versions/${id}`) },
  ],

  fields(document: Document) {
    const questions = questionsOf(document.get('content_area_id'));
    return { email_question: questionChoices(questions, asksForEmail), prefix_question: questionChoices(questions, isText) };
  },

  beforeDelete: refuseAnsweredDocuments,
  afterSave(document, kind) {
    if (kind === 'edit') vent.trigger('core:edit:document:success', document);
  },
} satisfies AdminExtension<Document>;
