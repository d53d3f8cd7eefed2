/*
 * Fetches the Core plugin with its html and shows it in a content area. The area's class name
 * doubles as a marker by which a tile further in finds that it is nested.
 */
import { recordOf } from '../../../lib/data';
import { screens, type TileApplication } from '../../../lib/shell';
import { EmptyView } from '../../../lib/views';
import { DocumentAbstractContentArea } from '../../../lib/views/content';

class DashboardAbstractContentArea extends DocumentAbstractContentArea {
  static override className = 'veska-content-area core-dashboard';
}

export default screens({ routes: { '': showDashboard } });

async function showDashboard({ tile }: { tile: TileApplication }) {
  // Comes before the fetch, so a nested dashboard costs no request and cannot go on for ever.
  if (tile.region.el.closest('.core-dashboard')) return new EmptyView({ text: 'The dashboard cannot be shown inside itself.' });
  const model = await recordOf('Core.Plugin').fetch({ where: { name: 'Core' }, expand: ['html'] });
  return new DashboardAbstractContentArea({ model });
}
