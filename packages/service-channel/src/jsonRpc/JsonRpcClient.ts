/*
 * Sends requests and notifications over one WebSocket at a time and matches the answers to their
 * calls by id. A call waits in a map until its answer, its timeout or the loss of the socket
 * settles it, whichever comes first. Messages with a method go out through serverEvents instead,
 * and the socket's own fate through socketEvents. A lost socket is replaced after a pause while
 * reconnecting is on. The platform supplies sockets and timers, so tests can put their own in
 * place.
 */
import { isValidObject } from '@pelora/utils';

import { SERVICE_CHANNEL_CLOSE_CODE } from '../constants';
import { Emitter } from '../Emitter';
import { RPC_METHODS } from './methods';

type Socket = Pick<WebSocket, 'addEventListener' | 'send' | 'close'>;

export type JsonRpcPlatform = {
  WebSocket: new (url: string) => Socket;
  /** Returns the cancellation. */
  setTimer(run: () => void, delayMs: number): () => void;
};

export const browserPlatform: JsonRpcPlatform = {
  // A getter reads the global when a socket is made, so this module also loads where there is no
  // WebSocket.
  get WebSocket() {
    return WebSocket;
  },
  setTimer(run, delayMs) {
    const timer = setTimeout(run, delayMs);
    return () => clearTimeout(timer);
  },
};

const ANSWER_TIMEOUT_MS = 30_000;

/**
 * Doubles with each failure up to a ceiling: 500, 1000, 2000, 4000, 8000, then 10000 ms.
 */
const reconnectDelay = (failures: number) => Math.min(500 * 2 ** failures, 10_000);

/** The server's refusal of a request. */
export class JsonRpcError extends Error {
  override readonly name = 'JsonRpcError';
  readonly code: unknown;

  constructor(error: unknown) {
    const { code, message } = isValidObject(error) ? error : {};
    super(typeof message === 'string' ? message : 'The request was refused');
    this.code = code;
  }
}

type PendingCall = { resolve(result: unknown): void; reject(error: Error): void; cancelTimeout(): void };

/** JSON-RPC 2.0 over a WebSocket. Nothing is kept for later: what is sent without an open socket fails. */
export class JsonRpcClient {
  /** "open", "close" with the close code, and "error". */
  readonly socketEvents = new Emitter(['open', 'close', 'error']);
  /** The server's notifications by their method, each with its params. Those of other methods are dropped. */
  readonly serverEvents: Emitter;

  /**
   * Calls still without an answer, by id. Entries leave only through #takePending, which also
   * stops their timers.
   */
  readonly #pending = new Map<unknown, PendingCall>();
  #socket: Socket | undefined;
  #isOpen = false;
  /**
   * Never reset, so ids stay unique across reconnects.
   */
  #lastId = 0;
  #isReconnecting = false;
  #failures = 0;
  #cancelReconnect: (() => void) | undefined;

  constructor(
    private readonly url: string,
    serverEventNames: readonly string[],
    private readonly platform: JsonRpcPlatform,
  ) {
    this.serverEvents = new Emitter(serverEventNames);
  }

  connect(): void {
    // The socket is set from its creation on, so a second call does nothing even while the first
    // is still opening.
    if (this.#socket) return;
    this.#cancelReconnect?.();
    const socket = new this.platform.WebSocket(this.url);
    this.#socket = socket;
    const whileCurrent =
      <Event>(handle: (event: Event) => void) =>
      (event: Event) => {
        // close() and a loss both unset #socket. The real close event that follows close() is
        // therefore ignored, and the close isn't reported twice.
        if (this.#socket === socket) handle(event);
      };
    socket.addEventListener(
      'open',
      whileCurrent(() => this.#handleOpen()),
    );
    socket.addEventListener(
      'message',
      whileCurrent(({ data }: MessageEvent) => this.#handleMessage(data)),
    );
    socket.addEventListener(
      'error',
      whileCurrent(() => this.socketEvents.emit('error', new Error('WebSocket error'))),
    );
    socket.addEventListener(
      'close',
      whileCurrent(({ code }: CloseEvent) => this.#handleLoss(code)),
    );
  }

  /** Reports the close at once: a server that is gone would never answer the closing handshake. */
  close(): void {
    // Comes before the check below, because during a pause between two attempts there is no socket
    // but a retry is waiting.
    this.#cancelReconnect?.();
    if (!this.#socket) return;
    this.#socket.close(SERVICE_CHANNEL_CLOSE_CODE);
    this.#release(SERVICE_CHANNEL_CLOSE_CODE);
  }

  /** While it is on, a lost socket is opened again, after ever longer pauses. */
  setAutoReconnect(isOn: boolean): void {
    this.#isReconnecting = isOn;
    if (!isOn) this.#cancelReconnect?.();
  }

  call(method: string, params?: unknown): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      // Must come before the entry is stored: a throw here rejects the promise and leaves neither
      // an entry nor a timer behind.
      this.#send({ id, method, params });
      // An answer that arrives after this finds no entry and is dropped.
      const giveUp = () => this.#takePending(id)?.reject(new Error(`No answer to ${method}`));
      this.#pending.set(id, { resolve, reject, cancelTimeout: this.platform.setTimer(giveUp, ANSWER_TIMEOUT_MS) });
    });
  }

  /**
   * Async, so that a throw of #send reaches the caller as a rejection.
   */
  async notify(method: string, params?: unknown): Promise<void> {
    this.#send({ method, params });
  }

  login(params: object): Promise<unknown> {
    return this.call(RPC_METHODS.login, params);
  }

  subscribe(event: string, params?: unknown): Promise<unknown> {
    return this.call(RPC_METHODS.subscribe, { event, params });
  }

  unsubscribe(event: string, params?: unknown): Promise<unknown> {
    return this.call(RPC_METHODS.unsubscribe, { event, params });
  }

  listMethods(): Promise<unknown> {
    return this.call(RPC_METHODS.listMethods);
  }

  removeAllHandlers(): void {
    this.socketEvents.removeAllHandlers();
    this.serverEvents.removeAllHandlers();
  }

  #send(message: object): void {
    // The socket exists before it is open, and a browser's send() throws while it is still
    // connecting, so both are checked.
    if (!this.#socket || !this.#isOpen) throw new Error('The socket is not open');
    this.#socket.send(JSON.stringify({ jsonrpc: '2.0', ...message }));
  }

  /**
   * Removes the entry before the caller settles it, so no call is settled twice. An unknown id
   * gives undefined, which the callers pass over.
   */
  #takePending(id: unknown): PendingCall | undefined {
    const call = this.#pending.get(id);
    this.#pending.delete(id);
    call?.cancelTimeout();
    return call;
  }

  #handleOpen(): void {
    this.#isOpen = true;
    this.socketEvents.emit('open');
  }

  #handleMessage(data: unknown): void {
    const message = parse(data);
    if (!message) return;
    // Only now: a server that takes each socket and drops it at once must not be asked twice a second.
    this.#failures = 0;
    // A method marks a notification; anything else is taken as an answer. An error of null counts
    // as none, so such an answer resolves.
    const { id, method, params, result, error } = message;
    if (typeof method === 'string') {
      if (this.serverEvents.eventNames.includes(method)) this.serverEvents.emit(method, params);
    } else if (error === undefined || error === null) this.#takePending(id)?.resolve(result);
    else this.#takePending(id)?.reject(new JsonRpcError(error));
  }

  #handleLoss(code: number): void {
    // The retry is set before #release reports the close, so a handler that then calls close() or
    // setAutoReconnect(false) finds it and can cancel it. The count is read before it grows: the
    // first loss waits 500 ms, the second 1000.
    if (this.#isReconnecting)
      this.#cancelReconnect = this.platform.setTimer(() => this.connect(), reconnectDelay(this.#failures++));
    this.#release(code);
  }

  #release(code: number): void {
    // Cleared before anything is reported: a handler of the close that calls connect() must find
    // no socket, or its call would do nothing.
    this.#socket = undefined;
    this.#isOpen = false;
    // A Map allows deletion while its keys are being walked.
    for (const id of this.#pending.keys()) this.#takePending(id)?.reject(new Error('The socket has closed'));
    this.socketEvents.emit('close', code);
  }
}

/**
 * Text that isn't JSON gives undefined instead of a throw, so a malformed message is ignored and
 * the socket stays in use.
 */
function parse(data: unknown): Record<string, unknown> | undefined {
  try {
    const message: unknown = JSON.parse(String(data));
    return isValidObject(message) ? message : undefined;
  } catch {
    return undefined;
  }
}
