import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const seedPassword = 'a long seeded password';

const program = fileURLToPath(new URL('../dist/server/main.js', import.meta.url));

type End = (signal: NodeJS.Signals) => Promise<unknown>;

/** The built server, on a free port. */
export class Site {
  private constructor(
    readonly address: string,
    readonly folder: string,
    private readonly end: End,
  ) {}

  static emptyFolder() {
    return mkdtempSync(join(tmpdir(), 'corvanta-'));
  }

  static copyOfData() {
    const folder = Site.emptyFolder();
    cpSync(process.env.SEEDED_DATA!, folder, { recursive: true });
    return folder;
  }

  /** Starts a server on its own copy of what was seeded for this run, or on the folder that DATA names. */
  static async start(environment: NodeJS.ProcessEnv = {}) {
    const folder = environment.DATA ?? Site.copyOfData();
    const env = { ...process.env, PORT: '0', HOST: '127.0.0.1', DATA: folder, SEED_PASSWORD: seedPassword, ...environment };
    const server = spawn(process.execPath, [program], { env });
    const ended = once(server, 'close');
    let complaints = '';
    server.stderr.on('data', text => {
      complaints += text;
    });
    const address = await new Promise<string>((resolve, reject) => {
      server.stdout.on('data', text => /http:\/\/[\w.]+:\d+/.exec(text)?.forEach(found => resolve(found)));
      void ended.then(([code]) => reject(new Error(`The server ended with code ${code}:\n${complaints}`)));
    });
    server.stderr.pipe(process.stderr);
    return new Site(address, folder, signal => Promise.all([server.kill(signal), ended]));
  }

  async stop({ keepsData = false, signal = 'SIGTERM' as NodeJS.Signals } = {}) {
    await this.end(signal);
    if (!keepsData) rmSync(this.folder, { recursive: true, force: true });
  }

  /** What the server answers to a login. */
  login(email: string, password = seedPassword) {
    return this.request('POST', '/feature/core/core/login/local', { email, password });
  }

  /** Requests in somebody's name, past the browser: to prepare what a journey needs, or to see what it has stored. */
  async as(email: string) {
    const { jwtToken } = await this.login(email);
    return (method: string, path: string, body?: unknown) => this.request(method, path, body, { authorization: `Bearer ${jwtToken}` });
  }

  /** The newest first. */
  outbox(filter: { kind?: string; to?: string } = {}): Promise<{ to: string; subject?: string; body: string }[]> {
    return this.request('GET', `/outbox?${new URLSearchParams(filter)}`);
  }

  async request(method: string, path: string, body?: unknown, more = {}) {
    const headers = { 'content-type': 'application/json', ...more };
    const response = await fetch(this.address + path, { method, body: JSON.stringify(body), headers });
    if (!response.ok) throw new Error(`${method} ${path} answered ${response.status}: ${await response.text()}`);
    return response.json();
  }
}
