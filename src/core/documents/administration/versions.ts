import download from '@tabler/icons/outline/download.svg?raw';
import plus from '@tabler/icons/outline/plus.svg?raw';
import { html } from 'lit-html';
import { Administration, Results, type AdminExtension } from '../../../lib/admin';
import { titleBar } from '../../../lib/admin/submissions';
import { pagedListOf, recordAt, recordOf, serverAddress, vent, type AnyRecord } from '../../../lib/data';
import type { Document } from '../../../lib/documents/versions';
import type { Row } from '../../../lib/entity';
import { padLeft, slugify } from '../../../lib/text';
import { addressToOpen, busy, confirm, hideMessage, icon, showMessage, View } from '../../../lib/views';

export async function listDocumentVersions(admin: Administration, { id }: Row) {
  return new VersionList({ admin, document: await recordAt('Core.Document', id).fetch({ expand: ['icon'] }) });
}

/** What the server says: a version without the flag is an old, published one. */
const isDraft = (version: Document) => String(version.attributes.published) === '0';

/** The versions of one document. Only the one that is not published yet can be changed. */
class VersionList extends View<{ admin: Administration; document: Document }> {
  static override className = 'admin-screen';

  private readonly versions = new Versions(this.options.admin, this.options.document);

  constructor(options: { admin: Administration; document: Document }) {
    super(options);
    this.listenTo(this.versions.list, 'request sync error update', this.redraw);
    void this.versions.load(); // Before the first drawing, which would say that there are none.
  }

  override onDestroy() {
    this.versions.stop();
  }

  override template() {
    const {
      versions,
      options: { admin, document },
    } = this;
    const { list } = versions;
    const mayCreate = !list.isLoading && !list.problem && !(list.models as Document[]).some(isDraft);
    return html`
      ${titleBar({ title: 'Documents', about: `Versions of ${document.displayText}`, back: () => admin.go('') })}
      <div class="toolbar veska-commands">
        <button type="button" class="button veska-create-button" ?disabled=${!mayCreate}
          @click=${(event: Event) => busy(event, () => versions.createDocumentVersion())}>${icon(plus)}Create Document Version</button>
      </div>
      ${this.place('results', () => new Results({ admin: versions, collection: list }))}`;
  }
}

const publishing = 'Are you sure you want to publish this Document?';

const rows: AdminExtension<Document> = {
  mayDelete: isDraft,
  rowCommands: [
    { label: 'Publish', title: publishing, when: isDraft, run: publishDocumentVersion },
    { label: 'Edit Questions', when: isDraft, href: ({ id }) => serverAddress(`/admin/core/coredocument/edit_document_content/${id}`) },
    { label: 'Download', sign: download, when: version => !isDraft(version), href: pdfOf, target: 'blank' },
  ],
};

async function publishDocumentVersion(version: Document, versions: Administration) {
  if (!(await confirm(publishing, { title: 'Publish Document?' }))) return;
  await version.update({ published: 1 }).finally(() => versions.load()); // While a draft is listed, no other can be made.
  showMessage('success', versions.texts.saved);
  vent.trigger('core:edit:document:success', version);
}

function pdfOf(version: Document) {
  const url = addressToOpen(version.get('url'));
  if (url) return serverAddress(url);
  const usual = `${slugify(version.get('name'), '_')}-${padLeft(version.get('version') ?? 0, 3).slice(-3)}.pdf`;
  return serverAddress(`/site/files/Core/${version.related('file')?.get('file') || usual}`);
}

/** The usual administration, of the records that are versions of one document. */
class Versions extends Administration {
  constructor(
    { entity, tile, texts }: Administration,
    private readonly document: Document,
  ) {
    super(
      {
        ...entity,
        label: 'Version',
        plural: undefined,
        admin: { only: ['delete'], columns: ['version', 'name'], toldApartBy: ['version'] },
      },
      tile,
      rows as AdminExtension<any>,
    );
    Object.assign(this.texts, { ...texts, plural: this.texts.plural }); // What is said of a version is said of a document.
    this.list.query = this.queryIn('ASC');
  }

  override get hasTicks() {
    return false;
  }

  override load() {
    return this.list.refresh();
  }

  /** Whoever answers the document needs a published version, and a colleague may have published this one since the list was read. */
  protected override async delete({ id }: AnyRecord) {
    const version = (await this.list.fetch()).get(id!) as Document | undefined;
    if (version && isDraft(version)) await super.delete(version);
    else showMessage('alert', `This version has been ${version ? 'published' : 'deleted'} in the meantime.`);
  }

  protected override afterDelete() {
    void this.load();
  }

  /** The source is the highest version, which need not be on the page in view. */
  async createDocumentVersion() {
    hideMessage();
    const latest = (await pagedListOf('Core.Document', { pageSize: 1 }).fetch(this.queryIn('DESC'))).at(0);
    if (latest && isDraft(latest)) showMessage('alert', `Version ${latest.get('version')} is not published yet.`);
    else {
      await (latest ? latest.fetch({ params: { expand: ['all', 'tiles'], action: 'version' } }) : this.firstVersion().save());
      showMessage('success', 'The document version has been saved.');
    }
    await this.load();
  }

  private firstVersion() {
    const { id, cid: _cid, created: _created, modified: _modified, ...settings } = this.document.toJSON();
    return recordOf('Core.Document', { ...settings, instance_id: id, version: 1, published: 0 });
  }

  private queryIn(direction: 'ASC' | 'DESC') {
    return { where: { instance_id: this.document.id }, expand: ['icon'], sort: 'CoreDocument.version', direction } as const;
  }
}
