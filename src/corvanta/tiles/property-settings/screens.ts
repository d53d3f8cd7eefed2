/*
 * Opens all settings panes, either for the scope or for a property named in the path.
 */
import { screens } from '../../../lib/shell';
import { allPanes, loadSettings, SettingsView, showPanesInScope } from '../../property-settings';
import { allPromise } from '../../state';

/**
 * The settings are loaded before the view is built, so a failed load rejects and no view appears.
 */
const showOn =
  (startingTab: string) =>
  async ({ id }: { id: string }) =>
    new SettingsView({ settings: await loadSettings(id), panes: allPanes, startingTab });

export default screens({
  title: 'Property settings',
  needs: { allPromise },
  routes: {
    '': showPanesInScope(allPanes),
    ':userType/property/:id': showOn('branding'),
    ':userType/property/:id/links': showOn('links'),
    'property-settings-panes(/:tabName)': showPanesInScope(allPanes),
  },
});
