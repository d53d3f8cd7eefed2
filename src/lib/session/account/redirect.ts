import { compareIds, type Id } from '../../entity';

/** The page on which the people of a group land. Group 0 is everybody. */
interface RedirectRow {
  group: Id | null;
  _redirect?: { slug?: string | null } | null;
}
export type Redirect = string | readonly RedirectRow[];
/** Asks for the redirect once somebody is logged in. */
export type LateRedirect = () => Promise<Redirect>;

export async function landingPage(redirect: Redirect | LateRedirect | undefined, groups?: readonly { id: Id }[]) {
  const known = typeof redirect === 'function' ? await redirect().catch(() => undefined) : redirect;
  return redirectTarget(known, groups);
}

export function redirectTarget(redirect: Redirect | undefined, groups: readonly { id: Id }[] = []) {
  if (typeof redirect === 'string') return redirect || '/user';
  const row = redirect?.find(({ group }) => !Number(group) || groups.some(({ id }) => compareIds(id, group)));
  const slug = row?._redirect?.slug;
  return typeof slug === 'string' && isSitePath(`/${slug}`) ? `/${slug}` : '/user';
}

/** A browser reads "//host" and "/\host" as another site, and skips tabs and line breaks on the way. */
export const isSitePath = (address: unknown): address is string => typeof address === 'string' && /^\/(?![/\\\s])/.test(address);
