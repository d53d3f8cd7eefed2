import { config, defaultTile } from '../../config';
import { splitAddress } from '../routes';

interface Situation {
  isSignedIn: boolean;
  isKnown(slug: string): boolean;
}

export interface Destination {
  address: string;
  /** Why it is not the address that was asked for. */
  detour?: 'login' | 'unknown';
}

export const isLogout = (address: string) => address === 'logout' || address === 'core_app_page_tile/logout';

export const isAllowed = (address: string) => config.allowedTiles.some(pattern => address.search(pattern) >= 0);

/** Where an address really leads. The default tile is behind the login like any other. */
export function destinationOf(asked: string, { isSignedIn, isKnown }: Situation): Destination {
  const isUnknown = asked !== '' && !isKnown(splitAddress(asked).slug);
  const address = asked === '' || isUnknown ? defaultTile() : asked;
  if (!isSignedIn && !isAllowed(address)) return { address: config.loginTile, detour: 'login' };
  return { address, detour: isUnknown ? 'unknown' : undefined };
}
