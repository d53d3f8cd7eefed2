import type { Context } from 'hono';
import type { WebSocket } from 'ws';
import type { Entity, EntityName } from '../src/lib/entity';
import type { Row } from './database';
import type { Identity, Person } from './person';
import type { EntityRules, PublicScope, RulesByEntity, Scope } from './records';
import type { Seed } from './seed/seed';
import type { Server } from './server';

/** The server's side of a feature, or of one of its subjects. The server adds up what all of them say. */
export interface ServerFeature {
  /** The feature's record among the site's plugins. Only one subject of a feature gives it. */
  plugin?: { name: string } & Row;
  /** The headings under which "/admin" lists records that lie on no shelf. */
  subjects?: { readonly [subject: string]: readonly EntityName[] };
  /** SQL that makes the tables which belong to no entity. It runs at every start. */
  tables?: string;

  /** Returns the login whose session a request carries, if any. Throws a `Problem` with 401 for a token that has expired. */
  identify?(c: Context, server: Server): Identity | undefined;
  /** Returns what the feature knows about the person. Called once a request, after the features before it. */
  describe?(person: Person, server: Server): Partial<Person>;

  /** The scopes that definitions name in `access`, for people who are signed in. Where two features know a name, either lets in. */
  scopes?: { [name: string]: Scope };
  /** The scopes that also let visitors in. */
  publicScopes?: { [name: string]: PublicScope };
  /** The groups of people that a page may name as its `security_scheme`. */
  audiences?: { [name: string]: (person: Person) => boolean };

  /** The rules of single entities, by their names. */
  entities?: RulesByEntity;
  /** Returns rules that follow from the shape of a definition, such as those of every tile. Called once for each entity. */
  everyEntity?(entity: Entity): EntityRules | (EntityRules | undefined)[] | undefined;

  /** Adds actions and pages to `server.app`. They go before the resources, so a feature can take over an address. */
  routes?(server: Server): void;
  /** Takes the WebSockets that are opened at a path. Nobody is known on a new one: the feature must ask who it is. */
  sockets?: { [path: string]: (socket: WebSocket, server: Server) => void };
  /** Refuses, by throwing a `Problem`, the content of a stored file for which knowing its name is not enough. */
  guardFile?(name: string, c: Context, server: Server): void;
  /** Returns settings that the portal or the app starts with. */
  config?(c: Context, server: Server, side: 'app' | 'portal'): object | undefined;
  /** Returns markup that is shown above the letters on the outbox page. */
  outboxControls?(c: Context, server: Server): unknown;

  /** Runs at every start, once the tables are there. */
  start?(server: Server): void;
  /** Scheduled work. It runs in a transaction. */
  everyMinute?(server: Server): void;
  /** Fills an empty database with believable rows, at the first start. */
  seed?(seed: Seed): void;
}
