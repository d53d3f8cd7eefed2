import { onTestFinished } from 'vitest';
import { connect } from '../../src/lib/data';
import { site } from '../core/site';
import type { ServerFeature } from '../feature';
import { features as allFeatures } from '../features';
import { Seed, seedOnce } from '../seed/seed';
import { createServer, type Options } from '../server';
import { openSession } from '../session';
import { hashPassword } from '../session/passwords';

export const seedPassword = 'a long seeded password';
/** Hashing takes long on purpose, so all servers of a file share one hash. */
const seedHash = () => (knownHash ??= hashPassword(seedPassword));
let knownHash: string | undefined;

interface TestOptions extends Partial<Omit<Options, 'features'>> {
  /** "core": the two logins, settings and a few pages. "world": what every feature seeds. */
  seed?: 'core' | 'world';
  /** After the real ones. */
  features?: readonly ServerFeature[];
}

export type TestServer = ReturnType<typeof testServer>;

/** The real server with a database in memory, and the client's transport connected to it. Nobody is signed in at first. */
export function testServer({ seed = 'core', features = [], ...options }: TestOptions = {}) {
  const server = createServer({ ...options, features: [...allFeatures, ...features] });
  seedOnce(server, seedHash, seed === 'core' ? [site] : server.features);
  const requests: { method: string; address: string; body?: any }[] = []; // Each test knows what it has sent.
  let headers: { [name: string]: string } = {};
  let seeding: Seed | undefined;

  /** From now on requests come from this login; without one, from a visitor. */
  function as(email?: string) {
    const user = email ? server.records('Core.User').first({ email }) : undefined;
    if (email && !user) throw new Error(`There is no login ${email}`);
    const person = user && server.describe({ user: user.id });
    headers = person ? { authorization: `Bearer ${openSession(server.database, person.user).jwtToken}` } : {};
    if (person?.member) headers['x-member'] = String(person.member);
    connect({
      session: { origin: () => '', headers: () => headers },
      send(address, request) {
        const isJson = request.headers['Content-Type'] === 'application/json';
        requests.push({ method: request.method, address, body: isJson ? JSON.parse(String(request.body)) : request.body });
        return server.app.request(address, request);
      },
    });
    return person;
  }

  /** Past the client. `body` is the answer's JSON, or else its text. */
  async function request(method: string, address: string, sent?: unknown, more: typeof headers = {}) {
    const body = sent === undefined || typeof sent === 'string' ? sent : JSON.stringify(sent);
    const response = await server.app.request(address, {
      method,
      body,
      headers: { 'content-type': 'application/json', ...headers, ...more },
    });
    const isJson = response.headers.get('content-type')?.includes('json');
    return { status: response.status, headers: response.headers, body: await (isJson ? response.json() : response.text()) };
  }

  as();
  return {
    server,
    /** What the client has sent. */
    requests,
    as,
    request,
    get seed() {
      return (seeding ??= new Seed(server, seedHash()));
    },
  };
}

/** For one test, at whose end it is closed. */
export function serverForTest(options?: TestOptions) {
  const test = testServer(options);
  onTestFinished(() => test.server.close());
  return test;
}
