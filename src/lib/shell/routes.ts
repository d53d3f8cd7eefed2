import { decodePart, parseQueryString } from '../text';

type NameOf<Part extends string> = Part extends `${':' | '*'}${infer Name}` ? Name : never;
type Names<Path extends string> = Path extends `${infer Head}/${infer Rest}` ? NameOf<Head> | Names<Rest> : NameOf<Path>;

/** What a pattern takes from an address: of "edit/:id(/:tab)" it is `{ id: string, tab?: string }`. */
export type RouteParts<Pattern extends string> = Pattern extends `${infer Before}(${infer Optional})${infer After}`
  ? RouteParts<`${Before}${After}`> & { [Name in Names<Optional>]?: string }
  : { [Name in Names<Pattern>]: string };

/** ":name" takes one part of the route, "*name" the rest, and what stands in parentheses may be missing. A query is left aside. */
export function matchRoute(pattern: string, route: string): { [name: string]: string } | undefined {
  const expression = pattern
    .replace(/[-{}[\]+?.,\\^$|#]/g, '\\$&')
    .replace(/\((.*?)\)/g, '(?:$1)?')
    .replace(/(?<!\(\?)([:*])(\w+)/g, (_, kind: string, name: string) => `(?<${name}>${kind === ':' ? '[^/]+' : '.*'})`);
  const found = pathOf(route).match(new RegExp(`^${expression}$`));
  if (!found) return undefined;
  return Object.fromEntries(Object.entries(found.groups ?? {}).flatMap(([name, part]) => (part ? [[name, decodePart(part)]] : [])));
}

const pathOf = (address: string) => address.split('?')[0]!.replace(/\/$/, '');
export const queryOf = (address: string) => parseQueryString(address.split(/\?(.*)/s)[1]);

/** In the app an address is a tile's slug and then that tile's route: "core_app_page_tile/about?x=1". */
export function splitAddress(address: string) {
  const [, slug = '', route = ''] = address.match(/^([^/?]*)\/?(.*)$/s)!;
  return { slug, route };
}

export const joinAddress = (slug: string, route: string) => (!route || route.startsWith('?') ? slug + route : `${slug}/${route}`);
