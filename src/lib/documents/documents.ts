import { config } from '../config';
import { Emitter, listOf, once, recordOf, vent, type PagedList } from '../data';
import { castId, compareIds, findEntity, generateUuid, type Id } from '../entity';
import { getLogger } from '../log';
import { prepareKinds } from '../questions';
import { session } from '../session';
import { isOnline, matchRoute, setTitle, type TileApplication } from '../shell';
import { traced } from '../traced';
import { failedFetch, FailedView, hideMessage, LoadingView, showMessage, type AnyView, type Region } from '../views';
import './documents.css';
import { emailDocument } from './email';
import { viewSafetyProcedure } from './procedures';
import { fetchAssociatedSubmissions, fetchDocument, fetchDocuments, fetchSubmission, fetchSubmissions, forgetWithdrawn } from './reading';
import { Run } from './run';
import type { Saved } from './saving';
import { questionsOf, versionWith, type Document, type Submission } from './versions';
import { DocumentLayout } from './views/document-types';
import { DocumentSubmissionsLayout } from './views/submissions';

declare module '../data/bus' {
  interface BusEvents {
    'trigger:documentTypes:sync': [];
  }
}

export interface DocumentsOptions {
  /** Where its screens are shown. */
  region: Pick<Region, 'show'>;
  /** The kind and the id of the record that documents are filled in for. */
  entity: string;
  entity_id: Id;
  /** The host's tile, in whose address the screens note their routes. */
  tile: Pick<TileApplication, 'navigate'>;
  /** The entity whose records send a submission by e-mail. Where there is none, the rows do not offer it. */
  emailEntity?: string;
  /** Whether the person may change a submission. Without it, every row has Edit. */
  mayEdit?(submission: Submission): boolean;
}

/**
 * Fills in documents for one record of a host: the documents of its kind, the submissions of one of them, and the slides of one
 * submission. It shows nothing until the host calls `showDocumentTypes` or `getDocumentSubmissions`, and raises "stop" at its end.
 */
export class Documents extends Emitter {
  private readonly documents = listOf('Core.Document');
  private chosen?: { document: Document; submissions: PagedList<'Core.Submission'> };
  /** Counts the screens, so that a late answer loses. */
  private turn = 0;
  private isStopped = false;
  /** Once a visit: they may be many megabytes, and those that are made or listed here are kept anyway. */
  private readonly keepRecentSubmissions = once(() => fetchAssociatedSubmissions(this.documents));

  constructor(readonly options: DocumentsOptions) {
    super();
    traced('Extension.Documents', 'onStart', () => this.listenTo(vent, 'trigger:coreComboBoxVersionFileClicked', viewSafetyProcedure));
  }

  stop() {
    traced('Extension.Documents', 'onStop', () => {
      this.turn++;
      this.isStopped = true;
      this.documents.destruct();
      this.trigger('stop').stopListening().off();
    });
  }

  /** Shows the screen of one of its routes, and says whether the route is one. All but the first need a chosen document. */
  open(route: string) {
    const routes: { [pattern: string]: (id: Id) => unknown } = {
      'documents/create': () => this.createDocument(),
      'documents/list/:id': () => this.showDocumentSubmissions(),
      'documents/edit/:id': id => this.editDocument(id),
      'documents/:id': () => this.showDocumentTypes(),
    };
    const pattern = Object.keys(routes).find(one => matchRoute(one, route));
    if (pattern && this.chosen) routes[pattern]!(castId(matchRoute(pattern, route)!.id));
    else if (pattern) this.showDocumentTypes();
    return !!pattern;
  }

  showDocumentTypes() {
    this.note(`documents/${this.options.entity_id}`);
    setTitle('Documents');
    const screen = new DocumentLayout({ collection: this.documents, load: () => this.loadDocuments() });
    screen.on('trigger:showDocumentSubmissions', ({ id }: Document) => {
      // The app has no Back button on its screens: its own must lead here again.
      if (config.isApp) this.options.tile.navigate(`documents/list/${id}`, { trigger: false });
      return this.getDocumentSubmissions(id!);
    });
    screen.on('trigger:backDocumentEvent', () => {
      this.stop();
      this.options.tile.navigate('');
    });
    this.show(screen);
  }

  getDocumentSubmissions(id: Id) {
    const known = this.documents.get(id) ?? (compareIds(this.chosen?.document.id, id) ? this.chosen!.document : undefined);
    return this.loading(
      async () => {
        const document = known ?? (await fetchDocument(id));
        return { document, submissions: await fetchSubmissions(document, this.options.entity_id) };
      },
      chosen => {
        this.chosen = chosen;
        this.showDocumentSubmissions();
      },
    );
  }

  showDocumentSubmissions() {
    const { document, submissions } = this.chosen!;
    const email = findEntity(this.options.emailEntity ?? 'Dunmaret.Email');
    this.note(`documents/list/${document.id}`);
    setTitle(document.displayText);
    const screen = new DocumentSubmissionsLayout({
      document,
      collection: submissions,
      offersEmail: !!email,
      mayEdit: this.options.mayEdit,
    });
    screen.on('trigger:createDocumentSubmissionEvent', () => this.createDocument());
    screen.on('trigger:backDocumentSubmissionEvent', () => this.showDocumentTypes());
    screen.on('trigger:editDocumentSubmission', ({ id }: Submission) => this.editDocument(id!));
    screen.on('trigger:emailDocumentSubmission', (submission: Submission) => emailDocument(email!, submission));
    this.show(screen);
    prepareKinds(versionWith(document, document.get('content_area_id'))?.get('_slides')?.[0]?._slide_questions ?? []);
  }

  /** Starts a new submission. By its `cid` a server recognises one that it already has, when it is sent again. */
  createDocument() {
    this.note('documents/create', { replace: false }); // Back leads to the submissions.
    const submission = recordOf('Core.Submission', {
      entity_id: this.options.entity_id as number, // A record that was made on the device has a UUID until the sync renames it.
      content_area_id: this.chosen!.document.get('content_area_id'),
      user_id: session.user.id || null,
      _submission_datas: [],
    });
    submission.attributes.cid = generateUuid();
    this.startDocument(submission);
  }

  /** Runs on a copy, so that Cancel leaves the list as it was. */
  async editDocument(id: Id) {
    const { submissions } = this.chosen!;
    const reopen = (submission: Submission) => {
      const noAnswers = !submission.related('submission_datas') && { _submission_datas: [] };
      this.startDocument(submission.copy().set({ finished: 0, ...noAnswers }));
    };
    this.note(`documents/edit/${id}`, { replace: false });
    if (!submissions.length) return this.loading(() => fetchSubmission(id), reopen);
    if (submissions.get(id)) return reopen(submissions.get(id)!);
    showMessage('alert', 'Error retreiving submission. Please try again.');
    this.showDocumentSubmissions();
  }

  cancelDocument() {
    this.showDocumentSubmissions();
  }

  /** A submission is answered with the slides of the version that it was made with. */
  private startDocument(submission: Submission) {
    const { document } = this.chosen!;
    const version = versionWith(document, submission.get('content_area_id'));
    hideMessage();
    if (!version?.get('_slides')?.length) {
      showMessage('message', 'This document has no questions yet.');
      return this.showDocumentTypes();
    }
    setTitle('Edit Document');
    new Run({ document, version, submission, show: view => this.show(view), end: saved => this.endRun(saved) }).start();
  }

  private endRun(saved?: Saved) {
    if (!saved) return this.cancelDocument();
    const where = saved.on === 'device' ? 'The safety document has been saved locally' : 'The document has been saved.';
    if (saved.refusal) showMessage('alert', `${saved.refusal}\n${where}`);
    else showMessage('success', where);
    void this.getDocumentSubmissions(this.chosen!.document.id!);
  }

  /** The list shows its own failure. The recent submissions are only kept for later, so nobody is told when they fail to come. */
  private async loadDocuments() {
    try {
      await fetchDocuments(this.documents, this.options.entity);
      if (!config.isApp) return;
      // Once stopped, the list is empty whatever the server offers.
      if (isOnline() && !this.isStopped) {
        // Any of them may be opened without a connection.
        const current = this.documents.models.map(document => versionWith(document, document.get('content_area_id')));
        prepareKinds(current.flatMap(questionsOf), { withEditors: true });
        await forgetWithdrawn(this.documents, this.options.entity);
        await this.keepRecentSubmissions();
      }
      vent.trigger('trigger:documentTypes:sync');
    } catch (problem) {
      getLogger('VESKA.Extension.Documents').warn('The documents could not be fetched', problem);
    }
  }

  private async loading<Found>(load: () => Promise<Found>, show: (found: Found) => void) {
    const turn = this.show(new LoadingView({}));
    try {
      const found = await load();
      if (turn === this.turn) show(found);
    } catch (problem) {
      const ways = { retry: () => void this.loading(load, show), back: () => this.showDocumentTypes() };
      if (turn === this.turn) this.show(new FailedView(failedFetch(problem, ways)));
    }
  }

  private show(view: AnyView) {
    this.options.region.show(view);
    return ++this.turn;
  }

  private note(route: string, { replace = true } = {}) {
    this.options.tile.navigate(route, { replace, trigger: false });
  }
}
