/*
 * Lists the room changes as links and opens one of them in a workflow component. The empty route
 * fetches the list before its view is made. A link leads to `workflow/progress/<id>`, where Host
 * places a region and, once shown, starts one of two extensions in it, chosen by the tile's
 * `variant` setting. From then on the extension fills the region, and Host adds only a heading.
 */
import { html, nothing } from 'lit-html';
import { listOf, recordOf, type EntityList, type RecordOf } from '../../lib/data';
import { screens, type TileApplication } from '../../lib/shell';
import { emptyState, Region, View, wayBack } from '../../lib/views';
import { WorkflowAdminExtension, WorkflowExtension } from '../../lib/workflow';
import './workflow.css';

interface Given {
  tile: TileApplication;
  settings: RecordOf<'Examples.RoomChangeWorkflowTile'>;
}

const kind = 'Examples.ExamplesRoomChange';

export default screens({
  title: 'Room changes',
  needs: { settings: (tile: TileApplication) => tile.record('Examples.RoomChangeWorkflowTile') },
  routes: {
    '': async ({ tile }) => new RoomChanges({ tile, collection: await listOf('Examples.RoomChange').fetch() }),
    'workflow/*screen': given => new Host({ ...given, model: recordOf('Examples.RoomChange') }),
  },
  start: ({ tile }) => void tile.on('route', () => WorkflowExtension.stop()),
});

/** Names the item, and leaves the rest of the screen to the component. */
class Host extends View<Given & { model: RecordOf<'Examples.RoomChange'> }> {
  static override className = 'room-changes';

  private readonly region = new Region();

  override onShow() {
    const { region, model } = this;
    const { tile, settings } = this.options;
    // The two extensions name their options differently: `entity` is the kind's name for the admin
    // one but the record itself for the other. Any variant except 'Administration' gets the plain
    // workflow.
    if (settings.get('variant') === 'Administration') WorkflowAdminExtension.start({ tile, region, entity: kind, entityInstance: model });
    else WorkflowExtension.start({ tile, region, entityName: kind, entity: model });
  }

  override template() {
    const { tile, model } = this.options;
    const heading = html`${wayBack(tile.href(''), 'All room changes')}<header><h1>${model.get('name') ?? 'Room change'}</h1></header>`;
    // The region is placed on every workflow route, but the heading only where the route starts
    // with `workflow/progress`.
    return [tile.route.startsWith('workflow/progress') ? heading : nothing, this.place('workflow', () => this.region)];
  }
}

class RoomChanges extends View<{ tile: TileApplication; collection: EntityList<'Examples.RoomChange'> }> {
  static override className = 'room-changes';

  override template() {
    const { tile, collection } = this.options;
    const links = collection.models.map(
      ({ id, displayText }) => html`<li><a href=${tile.href(`workflow/progress/${id}`)}>${displayText}</a></li>`,
    );
    return html`
      <header><h1>Room changes</h1></header>
      ${links.length ? html`<section class="card directory"><ul>${links}</ul></section>` : emptyState({ text: 'Nobody has asked to change rooms.' })}`;
  }
}
