import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const seedPassword = 'a long seeded password';

const program = fileURLToPath(new URL('../dist/server/main.js', import.meta.url));

/** The built server, on a free port. */
export class Site {
  private constructor(readonly address: string, readonly folder: string, private readonly end: () => Promise<unknown>) {}

  /** With its own copy of the data that was seeded for this run. */
  static async start(environment: NodeJS.ProcessEnv = {}) {
    const folder = mkdtempSync(join(tmpdir(), 'corvanta-'));
    if (process.env.SEEDED_DATA) cpSync(process.env.SEEDED_DATA, folder, { recursive: true });
    const env = { ...process.env, PORT: '0', HOST: '127.0.0.1', DATA: folder, SEED_PASSWORD: seedPassword, ...environment };
    const server = spawn(process.execPath, [program], { env, stdio: ['ignore', 'pipe', 'inherit'] });
    const ended = once(server, 'exit');
    const address = await new Promise<string>((resolve, reject) => {
      server.stdout.on('data', text => /http:\/\/[\w.]+:\d+/.exec(text)?.forEach(found => resolve(found)));
      void ended.then(() => reject(new Error('The server did not start. Has "npm run build" been run?')));
    });
    return new Site(address, folder, () => Promise.all([server.kill(), ended]));
  }

  async stop({ keepsData = false } = {}) {
    await this.end();
    if (!keepsData) rmSync(this.folder, { recursive: true, force: true });
  }

  /** What the server answers to a login. */
  login(email: string, password = seedPassword) { return this.request('POST', '/feature/core/core/login/local', { email, password }); }

  /** Requests in somebody's name, past the browser: to prepare what a journey needs, or to see what it has stored. */
  async as(email: string) {
    const { jwtToken } = await this.login(email);
    return (method: string, path: string, body?: unknown) => this.request(method, path, body, { authorization: `Bearer ${jwtToken}` });
  }

  /** The newest first. */
  outbox(filter: { kind?: string; to?: string } = {}): Promise<{ to: string; subject?: string; body: string }[]> {
    return this.request('GET', `/outbox?${new URLSearchParams(filter)}`);
  }

  async request(method: string, path: string, body?: unknown, headers = {}) {
    const response = await fetch(this.address + path, { method, body: JSON.stringify(body), headers: { 'content-type': 'application/json', ...headers } });
    if (!response.ok) throw new Error(`${method} ${path} answered ${response.status}: ${await response.text()}`);
    return response.json();
  }
}
