import { Hono, type Context, type Next } from 'hono';
import { compress } from 'hono/compress';
import { HTTPException } from 'hono/http-exception';
import type { Entity, EntityName } from '../src/lib/entity';
import { Database } from './database';
import type { ServerFeature } from './feature';
import { FileStore } from './files/store';
import { answerApps, loopbackOnly } from './http/address';
import { finishAnswers } from './http/answers';
import type { Client } from './http/client';
import { checkAddress, takeBody } from './http/requests';
import { Sockets } from './http/sockets';
import { Outbox } from './outbox/outbox';
import { serveOutbox } from './outbox/page';
import { isPageRequest, problemPage, servePages } from './pages';
import type { Identity, Person } from './person';
import { Problem, signInFirst } from './problem';
import { Caller } from './records';
import { serveResources } from './records/resources';
import { Rules } from './records/rules';
import { migrate } from './records/schema';
import { limitTurns } from './turns';

export interface Options {
  features: readonly ServerFeature[];
  /** Both are in memory unless given. */
  database?: Database;
  files?: FileStore;
  client?: Client;
  /** Other machines can reach it. The outbox shows reset links and codes, so it is then the administrators'. */
  isExposed?: boolean;
  /** The origins of packed apps, as "capacitor://localhost". */
  appOrigins?: readonly string[];
}

export const createServer = (options: Options) => new Server(options);

/** What features are handed: the routes, the data, and who is asking. */
export class Server {
  readonly app = new Hono({ strict: false });
  readonly sockets: Sockets = new Sockets(this);
  readonly features: readonly ServerFeature[];
  readonly database: Database;
  readonly files: FileStore;
  readonly outbox: Outbox;
  readonly client?: Client;
  readonly isExposed: boolean;
  readonly appOrigins: readonly string[];
  /** The server itself, of which no rights are asked. */
  readonly system: Caller = new Caller(this, undefined, { isTrusted: true });
  private readonly rules = new Map<Entity, Rules>();
  private readonly callers = new WeakMap<Context, Caller>();
  private clock?: NodeJS.Timeout;

  constructor({ features, database = new Database(), files = new FileStore(), client, isExposed = false, appOrigins = [] }: Options) {
    this.features = features;
    this.database = database;
    this.files = files;
    this.client = client;
    this.isExposed = isExposed;
    this.appOrigins = appOrigins;
    this.outbox = new Outbox(database);
    migrate(this);
    for (const { tables } of features) if (tables) database.script(tables);
    for (const feature of features) database.transaction(() => feature.start?.(this));
    this.route();
  }

  /** Past all rights. What is done in somebody's name goes through `callerOf(c).records(…)`. */
  records(name: EntityName) {
    return this.system.records(name);
  }

  /** The site's record, without its secrets. */
  settings() {
    return this.records('Core.Setting').first({ sort: 'id' }) ?? {};
  }

  /** The login whose session the request carries now. Everybody but the reader of its body asks `callerOf`, which remembers the answer. */
  identityOf(c: Context) {
    return this.features.map(feature => feature.identify?.(c, this)).find(Boolean);
  }

  callerOf(c: Context): Caller {
    if (!this.callers.has(c)) {
      const identity = this.identityOf(c);
      this.callers.set(c, new Caller(this, identity && this.describe(identity), { request: c }));
    }
    return this.callers.get(c)!;
  }

  /** Who is asking, if anybody is signed in. */
  personOf(c: Context) {
    return this.callerOf(c).person;
  }

  /** Who is asking. A visitor is refused. */
  signedIn(c: Context): Person {
    const person = this.personOf(c);
    if (!person) throw signInFirst();
    return person;
  }

  admitOnlyAdministrators(c: Context) {
    if (!this.signedIn(c).isAdministrator) throw new Problem(403, 'This is for administrators only.');
  }

  describe(identity: Identity): Person {
    const person = { ...identity } as Person; // The features fill in the rest.
    for (const feature of this.features) Object.assign(person, feature.describe?.(person, this));
    return person;
  }

  rulesOf(entity: Entity) {
    if (!this.rules.has(entity)) this.rules.set(entity, new Rules(entity, this.features));
    return this.rules.get(entity)!;
  }

  /** A server in a test is never asked to: nothing happens there by itself. */
  keepTime() {
    this.clock = setInterval(() => this.runScheduled(), 60_000).unref();
  }

  runScheduled() {
    for (const feature of this.features) {
      try {
        this.database.transaction(() => feature.everyMinute?.(this));
      } catch (problem) {
        console.error(problem); // Thrown from a timer, it would end the server.
      }
    }
  }

  close() {
    clearInterval(this.clock);
    this.sockets.close();
    this.database.close();
  }

  private route() {
    const { app } = this;
    const administratorsOnly = (c: Context, next: Next) => {
      this.admitOnlyAdministrators(c);
      return next();
    };
    app.use(finishAnswers, compress());
    if (!this.isExposed) app.use(loopbackOnly);
    if (this.appOrigins.length) app.use(answerApps(this.appOrigins));
    app.get('*', async (c, next) => this.client?.asset?.(c) ?? next());
    app.use(limitTurns, checkAddress, takeBody(this));
    app.use('/admin/*', (c, next) => {
      // The administration's sign-in form has its own address.
      const isOpen = /^\/admin\/(\w+)\/\1\/login(\/|$)/.test(c.req.path);
      return isOpen ? next() : administratorsOnly(c, next);
    });
    if (this.isExposed) app.use('/outbox/*', administratorsOnly);
    for (const feature of this.features) feature.routes?.(this);
    serveResources(this);
    serveOutbox(this);
    servePages(this);
    app.notFound(c => this.answerProblem(c, new Problem(404, 'There is nothing at this address.')));
    app.onError((problem, c) => (problem instanceof HTTPException ? problem.getResponse() : this.answerProblem(c, told(problem))));
  }

  private answerProblem(c: Context, problem: Problem) {
    return isPageRequest(c) ? problemPage(this, c, problem) : c.json(problem.answer, problem.status);
  }
}

function told(problem: Error) {
  if (problem instanceof Problem) return problem;
  console.error(problem);
  return new Problem(500, 'Something went wrong here. It has been written down.');
}
