/*
 * Shows the person's own account in tabs, and the route decides which of them is open.
 */
import { config } from '../../../lib/config';
import { screens, type Given } from '../../../lib/shell';
import { ownDetails } from '../../state';
import { AccountTabs } from '../../views/account';

/**
 * Any name but "settings" opens the account tab: "properties/settings" leads to the settings,
 * "properties/other" to the account.
 */
const tabs = ({ tile }: Given, tab?: string) =>
  new AccountTabs({
    // The page editor's address is its own.
    appRouter: config.isBackend ? undefined : tile,
    startingTab: tab === 'settings' ? tab : 'account',
  });

export default screens({
  title: 'My account',
  needs: { ownDetails },
  routes: {
    '': given => tabs(given),
    account: given => tabs(given),
    settings: given => tabs(given, 'settings'),
    'properties/:tab': given => tabs(given, given.tab),
  },
});
