import { store, stored } from './storage';

/** A token that is about to expire would do so on its way. */
const margin = 10_000;
/** How far the server's clock is ahead. A phone with the wrong time would otherwise find every new token expired. */
let clockDifference = 0;

export const hasToken = () => !!stored('jwtToken');

/** Throws when the stored token cannot be read. */
export function tokenExpired() {
  const { exp = Infinity } = claimsOf(stored('jwtToken') ?? '');
  return exp * 1000 - margin <= Date.now() + clockDifference;
}

export function storeTokens({ jwtToken, refreshToken }: { jwtToken?: string; refreshToken?: string }) {
  if (refreshToken) store('refreshToken', refreshToken);
  if (!jwtToken) return;
  store('jwtToken', jwtToken);
  try {
    const { iat } = claimsOf(jwtToken);
    clockDifference = iat ? iat * 1000 - Date.now() : 0;
  } catch {
    clockDifference = 0; // The first request that meets this token logs that it is unreadable.
  }
}

function claimsOf(token: string): { iat?: number; exp?: number } {
  const [, claims = ''] = token.split('.');
  return JSON.parse(atob(claims.replaceAll('-', '+').replaceAll('_', '/')));
}
