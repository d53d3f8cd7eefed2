// Reads from the server, and in the app without a connection from what the device has kept.
import { config } from '../config';
import {
  forgetOnDevice,
  isUnanswered,
  listOf,
  localStore,
  pagedListOf,
  patient,
  recordAt,
  respond,
  rootOf,
  type EntityList,
  type PagedList,
  type ReadOptions,
} from '../data';
import type { Id } from '../entity';
import { isOnline } from '../shell';
import { versionsOf, type Document } from './versions';

const whole = { expand: ['all', 'slides', 'questions'] };
const kept = ['versions', 'icon'] as const;

/** The published documents for one kind of record, each with its versions, slides and questions. */
export function fetchDocuments(documents: EntityList<'Core.Document'>, entity_name: string) {
  const where = { published: 1, entity_name };
  const server = (patience?: ReadOptions) => documents.fetch({ where, params: whole }, patience);
  return whereverItIs({
    server,
    async device() {
      await documents.fetch({ where, expand: kept }, { from: 'device' });
      // None may have come here yet: only the server can say that there are none.
      return documents.length ? documents : server(patient());
    },
  });
}

/** Takes from the device what the server no longer offers: answered without a connection, it would be refused at the next sync. */
export async function forgetWithdrawn({ models }: EntityList<'Core.Document'>, entity_name: string) {
  const offered = models.map(({ id }) => id); // Whoever leaves meanwhile empties the list.
  if (!(await localStore())) return;
  const kept = await listOf('Core.Document').fetch({ where: { published: 1, entity_name } }, { from: 'device' });
  forgetOnDevice(
    kept.entity,
    kept.models.flatMap(({ id }) => (offered.includes(id) ? [] : id!)),
  );
}

export const fetchDocument = (id: Id) =>
  whereverItIs({
    server: patience => recordAt('Core.Document', id).fetch({ params: whole }, patience),
    device: () => recordAt('Core.Document', id).fetch({ expand: kept }, { from: 'device' }),
  });

/** The first page of what was submitted for one record, with any version of the document. */
export async function fetchSubmissions(document: Document, entity_id: Id) {
  const submissions = pagedListOf('Core.Submission', { pageSize: 10 });
  submissions.query = { ...submissionsOf(document, entity_id), sort: 'CoreSubmission.id', direction: 'ASC' };
  // An empty filter would let the submissions of all documents through.
  return versionsOf(document).length ? fetchPage(submissions, 1) : submissions;
}

export const fetchPage = (submissions: PagedList<'Core.Submission'>, page: number) =>
  whereverItIs({
    server: patience => submissions.getPage(page, { from: 'server', ...patience }),
    device: () => submissions.getPage(page, { from: 'device' }),
  });

export function fetchSubmission(id: Id) {
  const read = (options?: ReadOptions) => recordAt('Core.Submission', id).fetch({ params: { expand: 'all' } }, options);
  return whereverItIs({ server: patience => read({ from: 'server', ...patience }), device: () => read() });
}

/**
 * Brings the twenty most recent submissions of each active document onto the device, to be read there without a connection. They go
 * straight to its tables: drawings can make them a hundred megabytes, which would hold up the screen.
 */
export async function fetchAssociatedSubmissions(documents: EntityList<'Core.Document'>) {
  const device = await localStore();
  if (!device) return;
  const list = pagedListOf('Core.Submission');
  const active = documents.models.filter(document => document.get('is_active') !== 0 && versionsOf(document).length);
  // One document after the other: all at once they would leave nothing of the line to whoever opens one.
  for (const document of active) {
    const { where, params } = submissionsOf(document);
    const search = list.searchFor({ where, sort: 'CoreSubmission.id', direction: 'DESC', params: { ...params, page: 1, per_page: 20 } });
    const askedAt = performance.now();
    const address = rootOf(list.entity, { isList: true }) + search;
    const response = await respond('GET', address, undefined, { suppressSpinner: true, asBlob: true });
    await device.mirror(list.entity, await response.blob(), askedAt);
  }
}

function submissionsOf(document: Document, entity_id?: Id) {
  const content_area_id = versionsOf(document).map(version => version.get('content_area_id'));
  return { where: { content_area_id, entity_id }, params: { expand: 'all' } };
}

/** The device takes over from a line that hangs: that may last for ten minutes. */
export async function whereverItIs<Found>(ask: { server(patience?: ReadOptions): Promise<Found>; device(): Promise<Found> }) {
  if (config.isApp && !isOnline()) return ask.device();
  try {
    return await ask.server(config.isApp ? patient() : undefined);
  } catch (problem) {
    // An app that has just been started opens its tables only now.
    if (isUnanswered(problem) && (await localStore())) return ask.device();
    throw problem;
  }
}
