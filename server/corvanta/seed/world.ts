import type { Row } from '../../database';
import type { Seed } from '../../seed/seed';
import type { Chance } from './chance';

/** What the steps of the seed hand on to each other. */
export interface World {
  seed: Seed;
  chance: Chance;
  /** The id of a drawing's image record, which is made when it is first asked for. */
  picture(name: string): number;
  /** A member with a login in the usual groups, and an address that nobody else has. */
  person(values: Row & { firstname: string; lastname: string }, account?: Row): number;
  houses: House[];
  corporateManager: number;
}

/** To a tenth of a metre, as a map would give it. */
export const degrees = (exact: number) => Number(exact.toFixed(6));

export interface House {
  id: number;
  name: string;
  portfolio: number;
  town: string;
  beds: number;
  hasCurfew: boolean;
  isSyncedWithStarrez: boolean;
  position: { latitude: number; longitude: number };
  universities: number[];
  /** The member of the firm's staff who makes its events and posts. */
  host: number;
  /** Those who use the app. */
  residents: number[];
}
