import { html } from 'lit-html';
import { listOf, type EntityList } from '../../lib/data';
import { Documents, whereverItIs } from '../../lib/documents';
import { castId, compareIds, isOn } from '../../lib/entity';
import { session } from '../../lib/session';
import { screens, setTitle, type TileApplication } from '../../lib/shell';
import { emptyState, View } from '../../lib/views';

/** The component while it runs, for one room change. */
interface Host {
  documents?: Documents;
}

export default screens({
  needs: { host: (): Host => ({}) },
  routes: {
    '': showRoomChanges,
    'documents/create': passOn,
    'documents/:id': ({ tile, host, id }) => {
      if (!compareIds(host.documents?.options.entity_id, id)) start(host, tile, id);
      host.documents!.showDocumentTypes();
    },
    'documents/*further': passOn,
  },
  stop: ({ host }) => host.documents?.stop(),
});

function start(host: Host, tile: TileApplication, id: string) {
  host.documents?.stop();
  host.documents = new Documents({
    tile,
    region: tile,
    entity: 'RoomChange',
    entity_id: castId(id),
    emailEntity: 'Examples.SubmissionEmail',
    // From all but administrators the server keeps what others have finished, and would say so only at the end.
    mayEdit: submission =>
      isOn(session.user.attributes.isGod) || !submission.get('finished') || compareIds(submission.get('user_id'), session.user.id),
  });
  host.documents.on('stop', () => (host.documents = undefined));
}

/** After a reload the address no longer says whose documents these were. */
function passOn({ tile, host }: { tile: TileApplication; host: Host }) {
  if (!host.documents?.open(tile.route)) tile.navigate('', { replace: true });
}

async function showRoomChanges({ tile, host }: { tile: TileApplication; host: Host }) {
  host.documents?.stop();
  setTitle('Room changes');
  // Whoever has filled in a document in a cellar goes on to the next one there.
  const changes = listOf('Examples.RoomChange');
  const collection = await whereverItIs({
    server: patience => changes.fetch({}, patience),
    device: () => changes.fetch({}, { from: 'device' }),
  });
  return new RoomChanges({ tile, collection });
}

class RoomChanges extends View<{ tile: TileApplication; collection: EntityList<'Examples.RoomChange'> }> {
  static override className = 'veska-documents';

  override template() {
    const { tile, collection } = this.options;
    const links = collection.models.map(({ id, displayText }) => html`<li><a href=${tile.href(`documents/${id}`)}>${displayText}</a></li>`);
    return html`
      <header><h1>Room changes</h1></header>
      ${links.length ? html`<section class="card directory"><ul>${links}</ul></section>` : emptyState({ text: 'You have not asked to change rooms.' })}`;
  }
}
