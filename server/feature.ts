import type { Context } from 'hono';
import type { Entity } from '../src/lib/entity';
import type { Row } from './database';
import type { Identity, Person } from './person';
import type { EntityRules, PublicScope, RulesByEntity, Scope } from './records';
import type { Seed } from './seed/seed';
import type { Server } from './server';

/** The server's side of a feature. Each is a folder, and a line in `features.ts`. */
export interface ServerFeature {
  /** Its record among the site's plugins. */
  plugin?: { name: string } & Row;
  /** Statements for tables that are no entity's; they run at every start. */
  tables?: string;

  /** Whose session a request carries. Nothing: nobody's. A token that is no longer good is a `Problem` with 401. */
  identify?(c: Context, server: Server): Identity | undefined;
  /** What the feature knows about the person, asked once a request, after the features before it. */
  describe?(person: Person, server: Server): Partial<Person>;

  /** What definitions name in `access`. Where two features know a name, either lets in. */
  scopes?: { [name: string]: Scope };
  publicScopes?: { [name: string]: PublicScope };
  /** What a page may name as its `security_scheme`. */
  audiences?: { [name: string]: (person: Person) => boolean };

  entities?: RulesByEntity;
  /** For rules that follow from what a definition looks like. */
  everyEntity?(entity: Entity): EntityRules | (EntityRules | undefined)[] | undefined;

  /** Hangs actions and pages into `server.app`. They go before the resources, so a feature can take over an address. */
  routes?(server: Server): void;
  /** Adds to the settings that the portal or the app starts with. `page` is the site's page that is shown, if it is one. */
  config?(c: Context, server: Server, side: 'app' | 'portal', page?: Row): object | undefined;
  /** Stands above the letters on the outbox page. */
  outboxControls?(c: Context, server: Server): unknown;

  /** At every start, once the tables are there. */
  start?(server: Server): void;
  /** Scheduled work. It runs in a transaction. */
  everyMinute?(server: Server): void;
  /** At the first start. */
  seed?(seed: Seed): void;
}
