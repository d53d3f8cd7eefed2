import { config } from '../../config';
import { recordOf, vent, type AnyRecord } from '../../data';
import { showMessage } from '../../views';
import { resetDomain, session } from '../session';
import { store } from '../storage';
import { sendAsVisitor } from './sign-in';
import { chooseSite } from './site';

declare module '../../data/bus' {
  /** For the feature that sells sites: it adds its upgrade entry to the menu. */
  interface BusEvents {
    'trigger:site:addUpgradeMenuItem': [];
  }
}

const unusedDemoSite = '/feature/site/sitesite/api/0?SiteSite_demo=1&SiteSite_demo_activated=ISNULL&allocateDemoSite=1';

/** Has the server set a demo site aside, and answers the login that leads into it. */
export async function allocateDemoSite(): Promise<AnyRecord | undefined> {
  if (session.domain.startsWith('.')) resetDomain();
  const { id, subdomain } = await sendAsVisitor('GET', unusedDemoSite).catch(problem => {
    resetDomain();
    throw problem;
  });
  if (!id) return void showMessage('alert', 'There has been an error retreiving your demo site. Please contact support.');

  store('subdomain', subdomain);
  store('site_id', id);
  store('demo', 1);
  session.demo = true;
  const login = recordOf('Core.UserLogin', { site: subdomain, email: config.demoEmail, password: config.demoPassword });
  chooseSite(login, { isSubdomain: true });
  vent.trigger('trigger:site:addUpgradeMenuItem');
  return login;
}
