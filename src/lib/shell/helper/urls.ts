/*
 * Takes addresses apart, and builds the address of a search from a form and the address it stands
 * at. Building and resetting read the same set of fields, so after a reset the next search address
 * carries nothing from them.
 */
import { decodePart, stringifyQuery } from '../../text';

interface UrlParts {
  protocol: string;
  username: string;
  host: string;
  hostname: string;
  pathname: string;
  pathnameParts?: string[];
  toString(): string;
}

export function parseUrl(url?: string | null): UrlParts | undefined {
  if (!url) return undefined;
  // A path right after the colon is no valid port, so the URL class would refuse this form. With a
  // port number there the pattern does not match, and the steps below take over.
  const [, username, host, pathname] = url.match(/^(?:ssh:\/\/)?([a-z]\w*)@([a-z][\w.]*):(\/?[a-z][\w/.-]*)$/i) ?? [];
  if (username && host && pathname) {
    return { protocol: 'ssh:', username, host, hostname: host, pathname, toString: () => `${username}@${host}:${pathname}` };
  }
  if (URL.canParse(url)) return new URL(url);
  // A link element resolves a relative address against the page. Only this way sets
  // `pathnameParts`; the slice drops the empty text before the first slash.
  const link = Object.assign(document.createElement('a'), { href: url });
  return Object.assign(link, { pathnameParts: link.pathname.split('/').slice(1) });
}

/** The address of a search: the "name:value" parts of `href` and the filled fields of the form, from the first page on. */
export function searchUrl(formId: string, href: string) {
  const parts = href.split('?')[0]!.split('/').filter(Boolean);
  const path = parts
    .filter(part => !part.includes(':'))
    .map(part => `${part}/`)
    .join('');
  // Split at the first colon only: "time:10:30" gives "time" and "10:30".
  const named = parts
    .filter(part => part.includes(':') && !part.startsWith('page:'))
    .map(part => part.split(/:(.*)/).map(text => decodePart(text)));
  // Later pairs win, so an emptied field or an unticked box also removes the value that the
  // address had under its name.
  const typed = searchFields(formId).map(field => [field.name, field.type === 'checkbox' && !field.checked ? '' : field.value]);
  const filled = Object.entries(Object.fromEntries([...named, ...typed])).filter(([, value]) => value);
  return `/${path}${filled.length ? `?${stringifyQuery(Object.fromEntries(filled))}` : ''}`;
}

export function resetSearchUrl(formId: string) {
  for (const field of searchFields(formId)) {
    if (field.type === 'checkbox') field.checked = false;
    else field.value = '';
  }
  return document.getElementById(formId)?.getAttribute('action') ?? undefined;
}

/**
 * Without such a form the list is empty, and a search keeps just what the address says.
 */
function searchFields(formId: string) {
  const fields = document.getElementById(formId)?.querySelectorAll<HTMLInputElement>('input:not([type=hidden]), textarea, select');
  return [...(fields ?? [])].filter(({ id }) => id.startsWith(formId) || id.startsWith('Member'));
}
