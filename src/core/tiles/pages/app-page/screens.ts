import missingIcon from '@tabler/icons/outline/map-question.svg?raw';
import { config } from '../../../../lib/config';
import { areTablesOpen, isKeptOnDevice, recordOf, Refused, unlessMissing, vent, within } from '../../../../lib/data';
import { gotoPage, screens, setTitle, showBars, type TileApplication } from '../../../../lib/shell';
import { EmptyView, isTouched } from '../../../../lib/views';
import { DocumentAbstractContentArea } from '../../../../lib/views/content';

export default screens({
  routes: {
    '': async ({ tile }) => getPage(await defaultPageOf(tile)),
    '*pageId': ({ pageId }) => getPage(pageId),
  },
  start({ tile }) {
    if (!tile.isPage) return;
    tile.on('show', view => {
      if (!tile.hasFailed) showBars({}); // A tile on the last page may have shown its own. Those of this page start later.
      setTitle((view instanceof AppPageView && view.model.text('name')) || undefined);
    });
  },
});

/** A page as the server has drawn it, with its tiles running. */
class AppPageView extends DocumentAbstractContentArea {
  static override className = 'veska-app-page';

  override onShow() {
    super.onShow();
    this.el.addEventListener('click', stayInApp);
    this.listenTo(vent, 'trigger:app:sync:complete', () => this.follow());
  }

  /** The app stays open for weeks, and the page may say whom to call at night. What cannot be read again stays. */
  private async follow() {
    const latest = await findPage(String(this.model.id)).catch(() => undefined);
    if (latest && !isTouched(this.el)) this.model.merge(latest, { fromServer: true });
  }
}

/** Opens a linked page of the site as a page of the app: followed, the link would take the app's web view along. */
function stayInApp(event: MouseEvent) {
  const address = (event.target as Element).closest('a:not([target], [download])')?.getAttribute('href') ?? '';
  const slug = /^\/([^/?#.]*(?:\?[^#]*)?)(?:#.*)?$/.exec(address)?.[1];
  if (!config.isApp || slug === undefined || event.defaultPrevented) return;
  event.preventDefault();
  void gotoPage(`core_app_page_tile/${slug}`);
}

async function getPage(identifier: string) {
  const page = await findPage(identifier);
  return page ? new AppPageView({ model: page }) : new EmptyView({ text: 'That page could not be found.', picture: missingIcon });
}

/** The copy on the device is asked first, where there is one; a page that it lacks may be new on the server. */
async function findPage(identifier: string) {
  const isId = /^\d+$/.test(identifier) && Number(identifier) > 0;
  const where = isId ? {} : { slug: identifier.split('/')[0] };
  const blank = () => recordOf('Core.Page', { id: isId ? Number(identifier) : null });
  async function read({ remote }: { remote?: true } = {}) {
    const page = await Object.assign(blank(), { remote })
      .fetch({ where, expand: ['html'] })
      .catch(unlessMissing);
    return page?.id ? page : undefined;
  }
  if (!isKeptOnDevice(blank())) return read();

  // A list may have brought the page there without its markup.
  const readHere = () => read().then(page => (page?.get('html') === null ? undefined : page));
  if (areTablesOpen()) return (await readHere()) ?? read({ remote: true });
  // The first screen waits neither for the tables nor for a server that is out of reach. Opening them costs
  // scripts that would share the line with the server's answer, so it has a start of half a second.
  const onServer = read({ remote: true });
  const onDevice = within(500, onServer).then(page => page ?? readHere(), readHere);
  return Promise.any([onServer, onDevice.then(page => page ?? onServer)]).catch(() => onServer);
}

async function defaultPageOf(tile: TileApplication) {
  try {
    return (await tile.record('Core.AppPageTile')).get('default_page') || 'home';
  } catch (problem) {
    // Without a network the pages on the device still open.
    if (problem instanceof Refused && problem.status === 0) return 'home';
    throw problem;
  }
}
