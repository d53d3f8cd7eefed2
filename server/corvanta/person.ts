import type { Context } from 'hono';
import type { EntityName } from '../../src/lib/entity';
import type { Database } from '../database';
import type { Person } from '../person';
import { Problem, signInFirst } from '../problem';
import { pointsAt, type Caller } from '../records';
import type { Server } from '../server';
import { sql, tableOf } from '../sql';

declare module '../person' {
  /** One member may be several of these. Each id is that of their own record of the kind. */
  interface Person {
    corporateManager?: number;
    staff?: number;
    /** 0 stands for no property or no portfolio. */
    resident?: { id: number; property: number; portfolio: number };
    /** What they look after: all there is, for a corporate manager or an administrator. */
    properties: readonly number[];
    portfolios: readonly number[];
  }
}

export type Resident = NonNullable<Person['resident']>;

export const isEmployee = (person?: Person) => Boolean(person?.corporateManager || person?.staff);

/** Whoever is signed in, for what only employees do: residents may read their own record and property too, so being able to read proves nothing. */
export function employeeOf({ person }: Caller) {
  if (!person) throw signInFirst();
  if (!isEmployee(person) && !person.isAdministrator) throw new Problem(403, 'This is for staff only.');
  return person;
}

/** The resident who is signed in, for what only residents do, and only in their own name. */
export function signedInResident(server: Server, c: Context): Resident {
  const { resident } = server.signedIn(c);
  if (!resident) throw new Problem(403, 'This is for residents only.');
  return resident;
}

export function describe({ member, isAdministrator }: Person, { database }: Server): Partial<Person> {
  const own = (name: EntityName) => database.column(sql`SELECT id FROM ${tableOf(name)} WHERE member_id = ${member}`)[0];
  const [corporateManager, staff] = [own('Corvanta.CorporateManager'), own('Corvanta.PelbrookStaff')];
  const places = corporateManager || isAdministrator ? everyPlace(database) : placesOf(database, staff);
  return { corporateManager, staff, resident: residentOf(database, member), ...places };
}

const everyPlace = (database: Database) => ({
  properties: database.column(sql`SELECT id FROM ${tableOf('Corvanta.Property')}`),
  portfolios: database.column(sql`SELECT id FROM ${tableOf('Corvanta.Portfolio')}`),
});

function placesOf(database: Database, staff?: number) {
  if (!staff) return { properties: [], portfolios: [] };
  const linked = database.column(sql`SELECT id FROM ${tableOf('Corvanta.Portfolio')} WHERE pelbrook_staff_id = ${staff}`);
  const properties = database.all(sql`
    SELECT id, portfolio_id FROM ${tableOf('Corvanta.Property')}
    WHERE portfolio_id IN ${linked} OR ${pointsAt('Corvanta.Property', 'staffs', [staff])} ORDER BY id`);
  return {
    properties: properties.map(({ id }) => id),
    portfolios: [...new Set([...linked, ...properties.flatMap(({ portfolio_id }) => portfolio_id ?? [])])],
  };
}

function residentOf(database: Database, member: number) {
  const row = database.get(sql`
    SELECT resident.id, property_id, portfolio_id
    FROM ${tableOf('Corvanta.Student')} resident LEFT JOIN ${tableOf('Corvanta.Property')} property ON property.id = property_id
    WHERE member_id = ${member}`);
  return row && { id: row.id, property: row.property_id ?? 0, portfolio: row.portfolio_id ?? 0 };
}
