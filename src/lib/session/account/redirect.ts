import { compareIds, type Id } from '../../entity';

/** The page on which the people of a group land. Group 0 is everybody. */
interface RedirectRow {
  group: Id | null;
  _redirect?: { slug?: string | null } | null;
}
type Target = string | readonly RedirectRow[];
/** Where a login leads. A function is asked for it once somebody is logged in. */
export type Redirect = Target | (() => Promise<Target>);

export async function landingPage(redirect: Redirect | undefined, groups: readonly { id: Id }[] = []) {
  const target = typeof redirect === 'function' ? await redirect().catch(() => undefined) : redirect;
  if (typeof target === 'string') return target || '/user';
  const row = target?.find(({ group }) => !Number(group) || groups.some(({ id }) => compareIds(id, group)));
  const slug = row?._redirect?.slug;
  return typeof slug === 'string' && isSitePath(`/${slug}`) ? `/${slug}` : '/user';
}

/** A browser reads "//host" and "/\host" as another site, and skips tabs and line breaks on the way. */
export const isSitePath = (address: unknown): address is string => typeof address === 'string' && /^\/(?![/\\\s])/.test(address);
