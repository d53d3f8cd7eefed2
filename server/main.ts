/*
 * Starts the portal as a process: it opens the ports, creates the server, connects the two and
 * prints the addresses to visit. The ports come from `listen`, which gives one listener for a
 * chosen HOST and otherwise tries for a second on IPv6's loopback. Whatever fails on the way ends
 * the process with code 1.
 */
import { once } from 'node:events';
import { createServer, type Server as Listener } from 'node:http';
import { isIPv6, type AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import { getRequestListener } from '@hono/node-server';
import { hindranceIn } from './hindrance';
import { builtClient } from './http/client';
import { start } from './start';

// Other machines are let in only on request.
const hostname = process.env.HOST || '127.0.0.1';
/**
 * Kept as a text so that the messages can quote it. "abc" becomes NaN in `Number`, which Node
 * refuses as a bad port.
 */
const wantedPort = process.env.PORT || '3000';

try {
  await run();
} catch (problem) {
  console.error((problem as Error).stack);
  // A listener that is already open would otherwise keep the process alive after the failure.
  process.exit(1);
}

async function run() {
  const listeners = await listen(); // First, so that a port that is taken leaves no data behind, whose password was shown once.
  const server = start(builtClient(fileURLToPath(new URL(/* @vite-ignore */ '../client', import.meta.url))), hostname);
  const stop = (code: number) => {
    server.close();
    process.exit(code);
  };
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop(0));
  const answer = getRequestListener(server.app.fetch, { hostname });
  // Nothing is awaited between `start` and this loop. A pause there would let requests arrive that
  // no handler hears, and they would hang.
  for (const listener of listeners) {
    listener
      .on('request', answer)
      .on('upgrade', server.sockets.upgrade)
      .on('error', problem => {
        console.error(problem);
        stop(1);
      });
  }

  // Asked of the listener, since with PORT=0 the system picks the number.
  const port = portOf(listeners[0]!);
  const host = isIPv6(hostname) ? `[${hostname}]` : hostname.replace(/^127\.0\.0\.1$/, 'localhost');
  const address = `http://${host}:${port}`;
  console.log(`Portal     ${address}/\nPhone app  ${address}/app/\nOutbox     ${address}/outbox`);
}

async function listen() {
  try {
    const listener = await listenAt(hostname, Number(wantedPort));
    if (process.env.HOST) return [listener];
    // Browsers look for "localhost" here first, and would show what another program has at this port.
    const byIPv6 = await listenAt('::1', portOf(listener)).catch(problem => {
      // Any other failure, as on a machine without IPv6, leaves `byIPv6` undefined, and IPv4
      // serves alone.
      if (problem.code === 'EADDRINUSE') throw problem;
    });
    return byIPv6 ? [listener, byIPv6] : [listener];
  } catch (problem) {
    throw hindranceIn(problem, [
      [/BAD_PORT/, `PORT must be a number up to 65535, and is "${wantedPort}".`],
      [/EADDRINUSE/, `Port ${wantedPort} is in use. Stop the other server, or name another port with PORT.`],
      [/EACCES/, `Port ${wantedPort} is kept for the system. Name another one with PORT, from 1024 on.`],
      [
        /EADDRNOTAVAIL|ENOTFOUND|EAI_|EINVAL/,
        `This machine has no address "${hostname}". Leave HOST out, or let others in with HOST=0.0.0.0.`,
      ],
    ]);
  }
}

async function listenAt(address: string, port: number) {
  const listener = createServer().listen(port, address);
  // `once` rejects when "error" comes first, so a port that is taken reaches the `catch` in
  // `listen`.
  await once(listener, 'listening');
  return listener;
}

function portOf(listener: Listener) {
  return (listener.address() as AddressInfo).port;
}
