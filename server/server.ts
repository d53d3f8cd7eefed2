import { Hono, type Context } from 'hono';
import { Database } from './database';
import type { ServerFeature } from './feature';
import type { Client } from './http/client';
import { Outbox } from './outbox/outbox';
import type { Identity, Person } from './person';
import { Problem, signInFirst } from './problem';

export interface Options {
  features: readonly ServerFeature[];
  /** In memory unless given. */
  database?: Database;
  client?: Client;
}

export const createServer = (options: Options) => new Server(options);

/** What features are handed: the routes, the data, and who is asking. */
export class Server {
  readonly app = new Hono({ strict: false });
  readonly features: readonly ServerFeature[];
  readonly database: Database;
  readonly outbox: Outbox;
  readonly client?: Client;
  private readonly people = new WeakMap<Context, Person | undefined>();

  constructor({ features, database = new Database(), client }: Options) {
    this.features = features;
    this.database = database;
    this.client = client;
    this.outbox = new Outbox(database);
    for (const { tables } of features) if (tables) database.script(tables);
    for (const feature of features) feature.routes?.(this);
    this.app.notFound(c => client?.asset?.(c) ?? c.json({ message: 'There is nothing at this address.' }, 404));
    this.app.onError((problem, c) => {
      if (problem instanceof Problem) return c.json(problem.answer, problem.status);
      console.error(problem);
      return c.json({ message: 'Something went wrong here. It has been written down.' }, 500);
    });
  }

  /** Who is asking, if anybody is signed in. */
  personOf(c: Context): Person | undefined {
    if (!this.people.has(c)) {
      const identity = this.features.map(feature => feature.identify?.(c, this)).find(Boolean);
      this.people.set(c, identity && this.describe(identity));
    }
    return this.people.get(c);
  }

  /** Who is asking; nobody is refused. */
  signedIn(c: Context): Person {
    const person = this.personOf(c);
    if (!person) throw signInFirst();
    return person;
  }

  describe(identity: Identity): Person {
    const person: Person = { member: 0, name: '', email: '', isAdministrator: false, ...identity } as Person; // The features fill in their facts.
    for (const feature of this.features) Object.assign(person, feature.describe?.(person, this));
    return person;
  }

  close() { this.database.close(); }
}
