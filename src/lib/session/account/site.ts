import { config } from '../../config';
import type { AnyRecord } from '../../data';
import { slugify, toSubDomain } from '../../text';
import { session } from '../session';

/** Turns to the site that a login names. Somebody who types a whole host means that server, for good. */
export function chooseSite(login: AnyRecord, { isSubdomain = config.isSaas } = {}) {
  const site = siteOf(login);
  if (site.includes('.')) {
    session.domain = toSubDomain(site);
    config.server_tld = session.domain.slice(session.domain.indexOf('.'));
  } else if (isSubdomain) {
    session.domain = toSubDomain(site) + config.server_tld;
  }
}

export const subdomainOf = (login: AnyRecord) => toSubDomain(siteOf(login));

export const pushSiteOf = (login: AnyRecord) => slugify(siteOf(login).replace(/\s/g, '').split('.')[0]!);

const siteOf = (login: AnyRecord) => String(login.get('site') || session.site);
