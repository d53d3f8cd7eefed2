import { fileURLToPath } from 'node:url';
import { serve } from '@hono/node-server';
import { builtClient } from './http/client';
import { start } from './start';

// Other machines are let in only on request.
const hostname = process.env.HOST || '127.0.0.1';
const server = start(builtClient(fileURLToPath(new URL(/* @vite-ignore */ '../client', import.meta.url))), hostname);

serve({ fetch: server.app.fetch, hostname, port: Number(process.env.PORT || 3000) }, ({ port }) => {
  const address = `http://${hostname === '127.0.0.1' ? 'localhost' : hostname}:${port}`;
  console.log(`Portal     ${address}/\nPhone app  ${address}/app/\nOutbox     ${address}/outbox`);
})
  .on('upgrade', server.sockets.upgrade)
  .on('error', (problem: NodeJS.ErrnoException) => {
    console.error(problem.code === 'EADDRINUSE' ? 'That port is in use. Stop the other server, or name another port with PORT.' : problem);
    stop(1);
  });

for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop(0));

function stop(code: number) {
  server.close();
  process.exit(code);
}
