/*
 * Shows the branding and links panes in the current scope, whether or not the path names a tab.
 */
import { screens } from '../../../lib/shell';
import { brandingAndLinks, showPanesInScope } from '../../property-settings';
import { allPromise } from '../../state';

const showPanes = showPanesInScope(brandingAndLinks);

export default screens({
  title: 'Property settings',
  needs: { allPromise },
  routes: { '': showPanes, 'property-settings-panes(/:tabName)': showPanes },
});
