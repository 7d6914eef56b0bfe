import { C } from '../constants';
import { Logger } from '../logger';
import { maskSecrets } from './maskSecrets';
import { isSocket, type Socket, type SocketCallbacks, type WeightedSocket } from './socket';
import { Turns } from './turns';

const logger = new Logger('Transport');

const STATUS_CONNECTED = 0;
const STATUS_CONNECTING = 1;
const STATUS_DISCONNECTED = 2;

const SOCKET_STATUS_READY = 0;
const SOCKET_STATUS_ERROR = 1;

/** How long in ms a connection may take to open. A browser by itself waits for minutes on a server that says nothing. */
const CONNECT_TIMEOUT = 10_000;

const KEEP_ALIVE_REQUEST = '\r\n\r\n';
const KEEP_ALIVE_ANSWER = '\r\n';

/** Bounds of the wait before a lost connection is opened again, in seconds. */
export type RecoveryOptions = { min_interval: number; max_interval: number };

export type DisconnectEvent = { socket: Socket; error: boolean; code?: number; reason?: string };

/** What a transport has to say. The user agent fills these in. */
export interface TransportCallbacks {
  onconnecting: (event: { socket: Socket; attempts: number }) => void;
  onconnect: (event: { socket: Transport }) => void;
  ondisconnect: (event: DisconnectEvent) => void;
  ondata: (event: { transport: Transport; message: string }) => void;
}

type SocketEntry = { socket: Socket; weight: number; status: number };

/**
 * One connection at a time over the heaviest socket that works. A connection that is lost is opened again, after waits
 * that grow and are drawn at random, so that the clients of a restarted server don't all return at once.
 */
export class Transport implements TransportCallbacks {
  onconnecting: TransportCallbacks['onconnecting'] = ignore;
  onconnect: TransportCallbacks['onconnect'] = ignore;
  ondisconnect: TransportCallbacks['ondisconnect'] = ignore;
  ondata: TransportCallbacks['ondata'] = ignore;

  #status: number = STATUS_DISCONNECTED;
  #socket: Socket;
  #recoveryAttempts = 0;
  #recoveryTimer: ReturnType<typeof setTimeout> | undefined;
  #connectTimer: ReturnType<typeof setTimeout> | undefined;
  #isClosedByUser = false;
  readonly #sockets: SocketEntry[];
  readonly #decoder = createDecoder();
  readonly #turns = new Turns();

  constructor(
    sockets: Socket | WeightedSocket | readonly (Socket | WeightedSocket)[],
    readonly recovery_options: RecoveryOptions = {
      min_interval: C.CONNECTION_RECOVERY_MIN_INTERVAL,
      max_interval: C.CONNECTION_RECOVERY_MAX_INTERVAL,
    },
  ) {
    logger.debug('new()');
    if (sockets === undefined) throw new TypeError("Invalid argument. undefined 'sockets' argument");
    this.#sockets = [sockets].flat().map(toEntry);
    this.#socket = this.#chooseSocket();
  }

  get via_transport(): string {
    return this.#socket.via_transport;
  }

  get url(): string {
    return this.#socket.url;
  }

  get sip_uri(): string {
    return this.#socket.sip_uri;
  }

  get sockets(): readonly SocketEntry[] {
    return this.#sockets;
  }

  connect(): void {
    logger.debug('connect()');
    if (this.isConnected()) {
      logger.debug('Transport is already connected');
      return;
    }
    if (this.isConnecting()) {
      logger.debug('Transport is connecting');
      return;
    }
    this.#isClosedByUser = false;
    this.#status = STATUS_CONNECTING;
    this.onconnecting({ socket: this.#socket, attempts: this.#recoveryAttempts });
    // A listener may have thought better of it.
    if (this.#isClosedByUser) return;

    const socket = this.#socket;
    listen(socket, {
      onconnect: () => this.#handleConnect(),
      // What came before the end is heard before it: a hang-up isn't to look like a lost connection.
      ondisconnect: (error, code, reason) => this.#turns.take(() => this.#handleDisconnect(error, code, reason)),
      ondata: (frame) => this.#handleData(frame),
      onerror: (code, message) => this.#turns.take(() => this.#handleDisconnect(true, code, message)),
    });
    this.#connectTimer = setTimeout(() => this.#giveUpConnect(), CONNECT_TIMEOUT);
    socket.connect();
  }

  #giveUpConnect(): void {
    logger.warn('no connection within %s ms', CONNECT_TIMEOUT);
    this.#closeSocket();
    this.#handleDisconnect(true, undefined, 'Connection timed out');
  }

  disconnect(): void {
    logger.debug('close()');
    this.#isClosedByUser = true;
    this.#recoveryAttempts = 0;
    this.#status = STATUS_DISCONNECTED;
    clearTimeout(this.#recoveryTimer);
    clearTimeout(this.#connectTimer);
    this.#turns.clear();
    this.#closeSocket();
    this.ondisconnect({ socket: this.#socket, error: false });
  }

  /** Nothing is heard of it any more. */
  #closeSocket(): void {
    listen(this.#socket, { onconnect: ignore, ondisconnect: ignore, ondata: ignore, onerror: ignore });
    this.#socket.disconnect();
  }

  /** False when there is no connection, and nothing was sent. */
  send(message: string | { toString(): string }): boolean {
    logger.debug('send()');
    if (!this.isConnected()) {
      logger.warn('unable to send message, transport is not connected');
      return false;
    }
    const text = message.toString();
    logMessage('sending message:', text);
    return this.#socket.send(text);
  }

  isConnected(): boolean {
    return this.#status === STATUS_CONNECTED;
  }

  isConnecting(): boolean {
    return this.#status === STATUS_CONNECTING;
  }

  #handleConnect(): void {
    this.#recoveryAttempts = 0;
    this.#status = STATUS_CONNECTED;
    clearTimeout(this.#recoveryTimer);
    clearTimeout(this.#connectTimer);
    this.onconnect({ socket: this });
  }

  #handleDisconnect(error: boolean, code?: number, reason?: string): void {
    const socket = this.#socket;
    this.#status = STATUS_DISCONNECTED;
    clearTimeout(this.#connectTimer);
    try {
      this.ondisconnect({ socket, error, code, reason });
    } finally {
      // Also after a listener that failed: nobody else would open the connection again.
      if (!this.#isClosedByUser) {
        for (const entry of this.#sockets) if (entry.socket === socket) entry.status = SOCKET_STATUS_ERROR;
        this.#scheduleRecovery();
      }
    }
  }

  #scheduleRecovery(): void {
    this.#recoveryAttempts += 1;
    const drawn = Math.floor(Math.random() * 2 ** this.#recoveryAttempts) + 1;
    const { min_interval, max_interval } = this.recovery_options;
    const seconds = Math.min(Math.max(drawn, min_interval), max_interval);
    logger.debug('reconnection attempt: %s. next connection attempt in %s seconds', this.#recoveryAttempts, seconds);
    clearTimeout(this.#recoveryTimer);
    this.#recoveryTimer = setTimeout(() => {
      if (this.#isClosedByUser || this.isConnected() || this.isConnecting()) return;
      this.#socket = this.#chooseSocket();
      this.connect();
    }, seconds * 1000);
  }

  /** One of the heaviest that have not failed; when all have, each gets another chance. */
  #chooseSocket(): Socket {
    let candidates = this.#sockets.filter(({ status }) => status !== SOCKET_STATUS_ERROR);
    if (candidates.length === 0) {
      for (const entry of this.#sockets) entry.status = SOCKET_STATUS_READY;
      candidates = this.#sockets;
    }
    const heaviest = Math.max(...candidates.map(({ weight }) => weight));
    candidates = candidates.filter(({ weight }) => weight === heaviest);
    return candidates[Math.floor(Math.random() * candidates.length)]!.socket;
  }

  #handleData(frame: string | ArrayBuffer): void {
    if (frame === KEEP_ALIVE_REQUEST) {
      logger.debug('received message with double-CRLF Keep Alive request');
      try {
        this.#socket.send(KEEP_ALIVE_ANSWER);
      } catch (error) {
        logger.warn('error sending Keep Alive response: %s', error);
      }
      return;
    }
    if (frame === KEEP_ALIVE_ANSWER) {
      logger.debug('received message with CRLF Keep Alive response');
      return;
    }
    if (typeof frame === 'string') {
      logMessage('received text message:', frame);
      this.#turns.take(() => this.ondata({ transport: this, message: frame }));
      return;
    }
    let message: string;
    try {
      message = this.#decoder(frame);
    } catch (error) {
      logger.debug('received binary message failed to be converted into string: %s', error);
      return;
    }
    logMessage('received binary message:', message);
    this.#turns.take(() => this.ondata({ transport: this, message }));
  }
}

function toEntry(item: Socket | WeightedSocket): SocketEntry {
  const { socket, weight } = 'socket' in item ? item : { socket: item, weight: 0 };
  if (!isSocket(socket)) throw new TypeError("Invalid argument. invalid 'Telvon.Socket' instance");
  const given: unknown = weight || 0;
  if (given !== 0 && !Number(given)) throw new TypeError("Invalid argument. 'weight' attribute is not a number");
  return { socket, weight: Number(given), status: SOCKET_STATUS_READY };
}

function listen(socket: Socket, callbacks: SocketCallbacks): void {
  Object.assign(socket, callbacks);
}

/** Malformed UTF-8 throws. */
function createDecoder(): (frame: ArrayBuffer) => string {
  if (typeof TextDecoder === 'undefined') {
    logger.warn('no UTF-8 decoder available, binary messages are read byte by byte');
    return (frame) => Array.from(new Uint8Array(frame), (byte) => String.fromCharCode(byte)).join('');
  }
  const decoder = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true });
  return (frame) => decoder.decode(frame);
}

function logMessage(title: string, message: string): void {
  // Masking reads the whole message, so it's left out while nobody listens.
  if (logger.debug.enabled) logger.debug('%s\n\n%s\n', title, maskSecrets(message));
}

function ignore(): void {}
