import type { Context } from 'hono';
import type { Identity, Person } from './person';
import type { Server } from './server';

/** The server's side of a feature. Each is a folder, and a line in `features.ts`. */
export interface ServerFeature {
  /** Statements for tables that are no entity's; they run at every start. */
  tables?: string;
  /** Whose session a request carries. Nothing: nobody's. A token that is no longer good is a `Problem` with 401. */
  identify?(c: Context, server: Server): Identity | undefined;
  /** What the feature knows about the person, asked once a request, after the features before it. */
  describe?(person: Person, server: Server): Partial<Person>;
  /** Hangs actions and pages into `server.app`. They go before the resources, so a feature can take over an address. */
  routes?(server: Server): void;
}
