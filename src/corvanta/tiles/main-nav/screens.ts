import { config } from '../../../lib/config';
import { screens, type Given } from '../../../lib/shell';
import { goToCorpPortal, goToPortfolioEvents, goToPropertyEvents, goToSubRoute } from '../../navigation';
import { leadTo } from '../../scope';
import { CorvantaMainNavTileNavView } from './nav-view';

// It needs nothing: the bar stands at once, and with it the way to sign out, also when the role cannot be found.
const headsPage = screens({ routes: { '': CorvantaMainNavTileNavView }, start });
const answersToo = screens({ routes: { '': CorvantaMainNavTileNavView, ':userType/portfolio/:id': leadTo('events', 'Portfolio') }, start });

/** On a page whose path is read by a tile, the routes are that tile's. */
export default () => (config.historyRoot ? headsPage : answersToo);

function start({ tile }: Given) {
  tile.on('trigger:click:redirect', goToSubRoute);
  tile.on('trigger:click:corportal', goToCorpPortal);
  tile.on('trigger:click:portfolio', goToPortfolioEvents);
  tile.on('trigger:click:property', goToPropertyEvents);
}
