/*
 * Points the session at the site a login names, else at session.site: a dotted name goes to
 * useHost, another gets server_tld added where subdomains apply.
 */
import { config } from '../../config';
import type { AnyRecord } from '../../data';
import { toSubDomain } from '../../text';
import { session, useHost } from '../session';

/** Turns to the site that a login names. */
export function chooseSite(login: AnyRecord, { isSubdomain = config.isSaas } = {}) {
  const site = subdomainOf(login);
  if (site.includes('.')) useHost(site);
  else if (isSubdomain) session.domain = site + config.server_tld;
}

export const subdomainOf = (login: AnyRecord) => toSubDomain(siteOf(login));

export const siteOf = (login: AnyRecord) => String(login.get('site') || session.site);
