/*
 * Carries SIP over a browser WebSocket and reports through four replaceable callbacks. The
 * constructor checks the URL and derives the SIP address from it; connect() then opens a socket
 * whose events count only while it is the current one. Exceptions while opening and error events
 * both end in onerror.
 */
import { Logger } from '../logger';
import { Grammar } from '../messages/grammar';
import type { Socket } from './socket';

const logger = new Logger('WebSocketInterface');

/** SIP over one WebSocket, which can be opened again and again. */
export class WebSocketInterface implements Socket {
  readonly sip_uri: string;
  /**
   * The callbacks do nothing until the owner replaces them, so events can call them without a
   * check.
   */
  onconnect: Socket['onconnect'] = ignore;
  ondisconnect: Socket['ondisconnect'] = ignore;
  ondata: Socket['ondata'] = ignore;
  onerror: Socket['onerror'] = ignore;
  #viaTransport: string;
  #socket: WebSocket | null = null;

  constructor(readonly url: string) {
    logger.debug('new() [url:"%s"]', url);
    const parsed = Grammar.parse(url, 'absoluteURI');
    if (!parsed) {
      logger.warn('invalid WebSocket URI: %s', url);
      throw new TypeError(`Invalid argument: ${url}`);
    }
    if (parsed.scheme !== 'wss' && parsed.scheme !== 'ws') {
      logger.warn('invalid WebSocket URI scheme: %s', parsed.scheme);
      throw new TypeError(`Invalid argument: ${url}`);
    }
    this.sip_uri = `sip:${parsed.host}${parsed.port === undefined ? '' : `:${parsed.port}`};transport=ws`;
    this.#viaTransport = parsed.scheme.toUpperCase();
  }

  get via_transport(): string {
    return this.#viaTransport;
  }

  set via_transport(value: string) {
    this.#viaTransport = value.toUpperCase();
  }

  connect(): void {
    logger.debug('connect()');
    if (this.isConnected()) {
      logger.debug('WebSocket %s is already connected', this.url);
      return;
    }
    if (this.isConnecting()) {
      logger.debug('WebSocket %s is connecting', this.url);
      return;
    }
    // Only a closing or closed socket gets this far. It is let go first, so that #socket is null
    // if opening the next one throws.
    if (this.#socket) this.disconnect();
    logger.debug('connecting to WebSocket %s', this.url);
    try {
      this.#socket = this.#open();
    } catch (error) {
      this.#handleError(error);
    }
  }

  #open(): WebSocket {
    const socket = new WebSocket(this.url, 'sip');
    // The default, Blob, could be read only asynchronously; an ArrayBuffer can be handed on at
    // once.
    socket.binaryType = 'arraybuffer';
    // What a given up socket still says concerns nobody.
    const listen = <Type extends keyof WebSocketEventMap>(type: Type, run: (event: WebSocketEventMap[Type]) => void) =>
      socket.addEventListener(type, (event) => {
        if (this.#socket === socket) run(event);
      });
    listen('open', () => {
      logger.debug('WebSocket %s connected', this.url);
      this.onconnect();
    });
    listen('close', ({ wasClean, code, reason }) => {
      logger.debug('WebSocket %s closed', this.url);
      if (!wasClean) logger.debug('WebSocket abrupt disconnection');
      // The first argument is true for an abrupt end. The closed socket stays in #socket until the
      // next connect() or disconnect().
      this.ondisconnect(!wasClean, code, reason);
    });
    listen('message', ({ data }: MessageEvent<string | ArrayBuffer>) => {
      logger.debug('received WebSocket message');
      this.ondata(data);
    });
    listen('error', (event) => this.#handleError(event));
    return socket;
  }

  /** A browser's event tells nothing of the error; an exception while opening does. */
  #handleError(error: unknown): void {
    logger.warn('WebSocket %s error: %o', this.url, error);
    // The fallback allows for a thrown null or undefined, which can't be destructured.
    const { code, message } = (error ?? {}) as { code?: number; message?: string };
    this.onerror(code, message);
  }

  disconnect(): void {
    logger.debug('disconnect()');
    const socket = this.#socket;
    // Cleared before closing, so the "close" event that follows is dropped: ondisconnect isn't
    // called for an end that was asked for here.
    this.#socket = null;
    socket?.close();
  }

  send(message: string): boolean {
    if (!this.#socket || !this.isConnected()) {
      logger.warn('unable to send message, WebSocket is not open');
      return false;
    }
    this.#socket.send(message);
    return true;
  }

  isConnected(): boolean {
    return this.#socket !== null && this.#socket.readyState === this.#socket.OPEN;
  }

  isConnecting(): boolean {
    return this.#socket !== null && this.#socket.readyState === this.#socket.CONNECTING;
  }
}

function ignore(): void {}
