import download from '@tabler/icons/outline/download.svg?raw';
import { html } from 'lit-html';
import type { Administration } from '../../../lib/admin';
import { exportSubmissions, refuseAnswered, SubmissionList, SubmissionView } from '../../../lib/admin/submissions';
import { recordAt, recordOf, serverAddress } from '../../../lib/data';
import { versionsOf, type Document } from '../../../lib/documents/versions';
import { castId, type Id, type Row } from '../../../lib/entity';
import { padLeft } from '../../../lib/text';
import { hideMessage, icon, showMessage } from '../../../lib/views';
import { SubmissionPlace } from './place';

/** For each administration, the document whose submissions it has listed last. */
const listed = new WeakMap<Administration, Document>();

/** Of a document: those of all its versions. Of one version: its own. */
export async function getDocumentSubmissions(admin: Administration, { id }: Row) {
  const route = `submissions/${id}`;
  hideMessage();
  const document = await recordAt('Core.Document', id).fetch({ params: { expand: 'all' } });
  if (!document.get('content_area_id')) {
    if (admin.isAt(route)) admin.tile.navigate(admin.routeOf(''), { replace: true });
    showMessage('alert', 'No Document Versions');
    return;
  }

  listed.set(admin, document);
  return new SubmissionList({
    tile: admin.tile,
    title: 'Document Submissions',
    about: document.displayText,
    areas: areasOf(document),
    routeOf: submission => admin.routeOf(`submission_datas/${submission}`),
    mayDelete: submission => admin.hosting && !submission.get('finished'),
    texts: {
      deleteOne: 'Are you sure you want to delete this submission?',
      noneTicked: 'Please select at least one Document Submission',
    },
    exportCsv: ids => exportSubmissions('/feature/core/coredocument/exportToCsv/', { id, name: document.displayText }, ids),
    back: () => admin.go(''),
  });
}

function areasOf(document: Document): Id[] {
  const versions = versionsOf(document);
  return (versions.length ? versions : [document]).flatMap(version => version.get('content_area_id') || []);
}

export async function refuseAnsweredDocuments(documents: readonly Document[]) {
  for (const { id } of documents) {
    const document = await recordOf('Core.Document', { id }).fetch({ expand: ['versions'] });
    await refuseAnswered(document, areasOf(document));
  }
}

export function viewDocumentSubmission(admin: Administration, { id }: Row) {
  const document = listed.get(admin);
  const pdf = serverAddress(`/site/files/Core/submission/${encodeURIComponent(padLeft(id, 8).slice(-8))}.pdf`);
  return new SubmissionView({
    id: castId(id),
    title: 'Document Submission Data',
    about: document?.displayText,
    commands: html`<a class="button" href=${pdf}>${icon(download)}Download PDF</a>`,
    place: spot => new SubmissionPlace(spot),
    back: () => admin.go(document ? `submissions/${document.id}` : ''),
  });
}
