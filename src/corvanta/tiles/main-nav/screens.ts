import { screens } from '../../../lib/shell';
import { goToCorpPortal, goToPortfolioEvents, goToPropertyEvents, goToSubRoute } from '../../navigation';
import { CorvantaMainNavTileNavView } from './nav-view';

// It needs nothing: the bar stands at once, and with it the way to sign out, also when the role cannot be found.
export default screens({
  routes: { '': CorvantaMainNavTileNavView },
  start({ tile }) {
    tile.on('trigger:click:redirect', goToSubRoute);
    tile.on('trigger:click:corportal', goToCorpPortal);
    tile.on('trigger:click:portfolio', goToPortfolioEvents);
    tile.on('trigger:click:property', goToPropertyEvents);
  },
});
