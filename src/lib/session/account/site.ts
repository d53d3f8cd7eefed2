import { config } from '../../config';
import type { AnyRecord } from '../../data';
import { slugify, toSubDomain } from '../../text';
import { session, useHost } from '../session';

/** Turns to the site that a login names. */
export function chooseSite(login: AnyRecord, { isSubdomain = config.isSaas } = {}) {
  const site = toSubDomain(siteOf(login));
  if (site.includes('.')) useHost(site);
  else if (isSubdomain) session.domain = site + config.server_tld;
}

export const subdomainOf = (login: AnyRecord) => toSubDomain(siteOf(login));

export const pushSiteOf = (login: AnyRecord) => slugify(siteOf(login).replace(/\s/g, '').split('.')[0]!);

const siteOf = (login: AnyRecord) => String(login.get('site') || session.site);
