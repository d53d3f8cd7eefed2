import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { Server } from '../server';
import { isLoopback } from './address';

/** The server's WebSockets. They never pass its routes, so host and origin are checked here. */
export class Sockets {
  private readonly all = new WebSocketServer({ noServer: true, maxPayload: 16_384 });

  constructor(private readonly server: Server) {}

  /** The listener for the HTTP server's "upgrade". */
  readonly upgrade = (request: IncomingMessage, stream: Duplex, head: Buffer) => {
    const path = request.url?.split('?')[0] ?? '';
    const take = this.server.features.find(({ sockets = {} }) => Object.hasOwn(sockets, path))?.sockets![path];
    const refusal = this.refusalOf(request) ?? (take ? undefined : '404 Not Found');
    if (refusal) {
      stream.on('error', () => stream.destroy()).end(`HTTP/1.1 ${refusal}\r\nConnection: close\r\n\r\n`, () => stream.destroy());
      return;
    }
    this.all.handleUpgrade(request, stream, head, socket => {
      socket.on('error', () => socket.terminate()); // Unheard, a broken frame would end the server.
      take!(socket, this.server);
    });
  };

  close() {
    for (const socket of this.all.clients) socket.terminate();
  }

  /** Any page may open a socket to any address, and the browser says only where it comes from. */
  private refusalOf({ headers: { host, origin } }: IncomingMessage) {
    const own = urlOf(`http://${host ?? ''}`);
    if (!own || !(this.server.isExposed || isLoopback(own.hostname))) return '421 Misdirected Request';
    const isForeign = origin !== undefined && urlOf(origin)?.host !== own.host;
    if (isForeign && !this.server.appOrigins.includes(origin)) return '403 Forbidden';
  }
}

const urlOf = (address: string) => (URL.canParse(address) ? new URL(address) : undefined);
