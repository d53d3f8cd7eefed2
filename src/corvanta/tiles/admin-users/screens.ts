/*
 * Lists the accounts of property managers and corporate administrators in two tabs. Only the first
 * gets a form of its own, which guards the portfolios when a manager is removed.
 */
import { listOf, type AnyRecord, type ListOf } from '../../../lib/data';
import { screens } from '../../../lib/shell';
import { reportFailure, Tabs } from '../../../lib/views';
import { accountList, titled } from '../../management';
import { PropertyManagerForm } from './property-manager-form';

export default screens({
  title: 'Users',
  routes: {
    '': () => undefined,
    users: () =>
      titled(
        'Users',
        new Tabs({
          tabs: [
            {
              name: 'Property Managers',
              view: () => accountList(loading(listOf('Corvanta.PropertyManager')), () => new PropertyManagerForm()),
            },
            { name: 'Corporate Admins.', view: () => accountList(loading(listOf('Corvanta.CorporateManager'))) },
          ],
        }),
      ),
  },
});

/**
 * Returns the list at once, still empty, and the fetch fills it later. A failure is reported here,
 * as no caller waits for it.
 */
function loading<R extends AnyRecord>(accounts: ListOf<R>) {
  accounts.fetch({ expand: ['member_id'] }).catch(reportFailure);
  return accounts;
}
