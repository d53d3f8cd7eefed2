import { generateUuid, type Row } from '../entity';
import { getLogger } from '../log';

type Handler = (message: Row) => void;
interface Waiting {
  resolve(message: Row): void;
  reject(problem: Error): void;
}

const reconnectionPause = 5000;
const log = getLogger('VESKA.WebsocketClient');

/** Requests, replies and events as JSON over one WebSocket, which is opened again whenever it closes, until `disconnect`. */
export class WebsocketClient {
  /** Called after each handshake, also that of a reconnection. */
  onWebsocketConnect?: (clientId: string | null) => void;
  private socket?: WebSocket;
  private clientId: string | null = null;
  private handshake?: Waiting;
  private connection?: Promise<Row>;
  private readonly requests = new Map<string, Waiting>();
  private readonly handlers = new Map<string, readonly Handler[]>();
  private reconnects = false;
  private lastAttempt = -Infinity;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(
    private serverUri?: string,
    private readonly site = location.hostname,
  ) {}

  /** Resolves with the server's handshake, and rejects when the socket closes before it. */
  connect(address = this.serverUri) {
    if (!address) throw new Error('Server URI not defined.');
    if (this.socket) throw new Error('Already connected.');
    this.serverUri ??= address;
    this.reconnects = true;
    clearTimeout(this.timer);
    const socket = (this.socket = new WebSocket(address));
    socket.onmessage = ({ data }) => data && this.receive(JSON.parse(data));
    socket.onerror = () => log.warn('Websocket error'); // Its event says no more: the close that follows does.
    socket.onclose = event => this.closed(event);
    return (this.connection = new Promise<Row>((resolve, reject) => (this.handshake = { resolve, reject })));
  }

  /** Resolves with the reply, whatever that says, and rejects when the connection ends first. It waits for a handshake that is under way. */
  async send(method: string, data?: unknown) {
    if (this.handshake) await this.connection;
    if (!this.isConnected()) throw new Error('Not connected.');
    const message_id = generateUuid();
    this.socket!.send(JSON.stringify({ client_id: this.clientId, message_id, method, data, site: this.site }));
    return new Promise<Row>((resolve, reject) => this.requests.set(message_id, { resolve, reject }));
  }

  /** Ends the reconnecting in any case. Resolves when the socket has closed, and rejects at once when it was not open. */
  async disconnect() {
    const { socket } = this;
    const wasOpen = this.isConnected();
    this.reconnects = false;
    clearTimeout(this.timer);
    this.rejectWaiting();
    socket?.close();
    if (!wasOpen) throw new Error('Not connected.');
    await new Promise(resolve => socket!.addEventListener('close', resolve));
  }

  isConnected() {
    return this.socket?.readyState === WebSocket.OPEN;
  }

  /** The handshake may still be to come. */
  async waitUntilConnected() {
    while (!this.isConnected()) await new Promise(resolve => setTimeout(resolve, 50));
  }

  getClientId() {
    return this.clientId;
  }

  addEventListener(name: string, handler: Handler) {
    this.handlers.set(name, [...(this.handlers.get(name) ?? []), handler]);
  }

  /** Without a handler, removes all of that event. */
  removeEventListener(name: string, handler?: Handler) {
    const all = this.handlers.get(name) ?? [];
    const left = handler ? all.filter((_, position) => position !== all.indexOf(handler)) : [];
    if (left.length) this.handlers.set(name, left);
    else this.handlers.delete(name);
  }

  private receive(message: Row) {
    this.clientId = message.client_id || this.clientId;
    if (message.is_connection_initiated) this.connected(message);
    else if (message.is_event) for (const handler of this.handlers.get(message.event_name) ?? []) handler(message);
    else this.answered(message);
  }

  private connected(message: Row) {
    if (!this.handshake) return log.warn('Unexpected number of promises');
    log.info(`Websocket connected. Client ID: ${this.clientId}`);
    this.handshake.resolve(message);
    this.handshake = undefined;
    this.onWebsocketConnect?.(this.clientId);
  }

  private answered(message: Row) {
    const request = this.requests.get(message.message_id);
    if (!request) return log.warn('Unexpected message', message);
    this.requests.delete(message.message_id);
    request.resolve(message);
  }

  private closed(event: CloseEvent) {
    // Not the event: a console keeps what it is given, and with the socket everything that listens to it.
    log.info(`Websocket disconnected: ${event.code} ${event.reason}`);
    this.socket = undefined;
    this.rejectWaiting();
    if (!this.reconnects) return;
    log.info('Auto-reconnect enabled, trying to connect again...');
    this.timer = setTimeout(() => this.reconnect(), Math.max(0, this.lastAttempt + reconnectionPause - Date.now()));
  }

  private reconnect() {
    this.lastAttempt = Date.now();
    void Promise.allSettled([this.connect()]); // An attempt that fails closes, and that asks for the next.
  }

  private rejectWaiting() {
    for (const waiting of [this.handshake, ...this.requests.values()].reverse()) waiting?.reject(new Error('The connection has ended.'));
    this.requests.clear();
    this.handshake = undefined;
  }
}
