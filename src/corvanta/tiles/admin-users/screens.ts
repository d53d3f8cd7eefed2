import { listOf } from '../../../lib/data';
import { screens } from '../../../lib/shell';
import { reportFailure, Tabs } from '../../../lib/views';
import { accountList, titled } from '../../management';

export default screens({
  title: 'Users',
  routes: {
    '': () => undefined,
    users: () =>
      titled(
        'Users',
        new Tabs({
          tabs: [
            { name: 'Property Managers', view: () => listOfAccounts('Corvanta.PropertyManager') },
            { name: 'Corporate Admins.', view: () => listOfAccounts('Corvanta.CorporateManager') },
          ],
        }),
      ),
  },
});

function listOfAccounts(name: 'Corvanta.PropertyManager' | 'Corvanta.CorporateManager') {
  const accounts = listOf(name);
  accounts.fetch({ expand: ['member_id'] }).catch(reportFailure);
  return accountList(accounts);
}
