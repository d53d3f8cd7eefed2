import type { Context } from 'hono';
import { entityOf, type Entity, type EntityName } from '../../src/lib/entity';
import type { Person } from '../person';
import { Problem, signInFirst } from '../problem';
import type { Server } from '../server';
import { always, anyOf, never, raw, type Sql } from '../sql';
import { givenFields } from './fields';
import { Records } from './records';
import type { Condition, Fields } from './rules';

/** The rows that a person may touch, as a condition on the entity's table; nothing when there can be none. */
export type Scope = (person: Person, entity: Entity, caller: Caller) => Condition;
/** A scope that also applies to visitors who are not signed in. */
export type PublicScope = (entity: Entity, caller: Caller) => Condition;

export interface Grant {
  where: Sql;
  fields: Fields;
}

export interface Circumstances {
  /** The server's own work, of which no rights are asked. */
  isTrusted?: boolean;
  request?: Context;
}

/** Somebody who reads and changes records during one request, and what they may. */
export class Caller {
  readonly mayDoAnything: boolean;
  /** What is being answered; the server's own code answers nobody. */
  readonly request?: Context;
  /** Dates are answered in the form in which they travel. The server's own code gets them as they are stored. */
  readonly isRequest: boolean;
  readonly parameters: URLSearchParams;
  readonly headers: Headers;
  private readonly known = new Map<string, Grant[]>();

  constructor(
    readonly server: Server,
    readonly person?: Person,
    { isTrusted, request }: Circumstances = {},
  ) {
    this.mayDoAnything = Boolean(isTrusted || person?.isAdministrator);
    this.request = request;
    this.isRequest = Boolean(request);
    this.parameters = request ? new URL(request.req.url).searchParams : new URLSearchParams();
    this.headers = request?.req.raw.headers ?? new Headers();
  }

  get database() {
    return this.server.database;
  }

  records(name: EntityName) {
    return new Records(this, entityOf(name));
  }

  /** None means refused. */
  grants(given: Entity | EntityName, action: 'read' | 'write'): readonly Grant[] {
    if (this.mayDoAnything) return everything;
    const entity = entityOf(given);
    const key = `${action} ${entity.name}`;
    if (!this.known.has(key)) this.known.set(key, this.findGrants(entity, action));
    return this.known.get(key)!;
  }

  /** The condition on rows of which these fields may be read. Without fields: of which anything may. */
  reads(entity: Entity | EntityName, fields: Fields = []): Sql {
    const grants = this.grants(entity, 'read');
    return anyOf(grants.filter(grant => covers(grant.fields, fields)).map(({ where }) => where));
  }

  /** The condition on rows that may be found in the lists of other records, and put there. */
  findsListed(entity: Entity): Sql {
    return this.reads(entity, this.server.rulesOf(entity).isPrivate ? 'all' : []);
  }

  /** For rows that are known to be readable: what more it takes to read these fields. */
  alsoReads(entity: Entity, asked: Fields): Sql {
    // When a private record last changed tells about its person, so it is shown only with the whole record.
    const fields = asked !== 'all' && asked.includes('modified') && this.server.rulesOf(entity).isPrivate ? 'all' : asked;
    return this.grants(entity, 'read').every(grant => covers(grant.fields, fields)) ? always : this.reads(entity, fields);
  }

  refuse(action: string, entity: Entity | EntityName): never {
    throw this.person ? new Problem(403, `You may not ${action} this ${entityOf(entity).label.toLowerCase()}.`) : signInFirst();
  }

  private findGrants(entity: Entity, action: 'read' | 'write') {
    return scopesOf(entity, action, this.server).flatMap(([name, fields]) => {
      const conditions = this.server.features.flatMap(({ scopes, publicScopes }) => [
        publicScopes?.[name]?.(entity, this),
        this.person && scopes?.[name]?.(this.person, entity, this),
      ]);
      const where = anyOf(conditions.map(condition => (condition === 'TRUE' ? always : raw(condition || never))));
      return where === never ? [] : [{ where, fields }];
    });
  }
}

export const covers = (held: Fields, wanted: Fields) =>
  held === 'all' || (wanted !== 'all' && wanted.every(key => Object.hasOwn(givenFields, key) || held.includes(key)));

export const unionOf = (lists: readonly Fields[]): Fields => (lists.includes('all') ? 'all' : lists.flat());

/** The scopes that the definition names, and those that features add. */
export function scopesOf(entity: Entity, action: 'read' | 'write', server: Server): [string, Fields][] {
  const sources = [entity.access, ...server.rulesOf(entity).all('access')];
  return sources.flatMap(access => {
    const said = [access?.[action] ?? []].flat();
    return said.flatMap((scope): [string, Fields][] => (typeof scope === 'string' ? [[scope, 'all']] : Object.entries(scope)));
  });
}

export const everything: readonly Grant[] = [{ where: always, fields: 'all' }];
