/*
 * Runs one JSON-RPC client and adds what a session needs: an open timeout, repeated logins,
 * counted subscriptions and a state. Server and socket events are passed on through a single
 * emitter. `connect` waits for the first opening and turns automatic reconnecting on; `disconnect`
 * and a failed connect turn it off before closing. Disposal disconnects first, then drops the
 * handlers and cancels the logins still running.
 */
import { repeatCalls, type RepeatedCalls } from '@pelora/async';
import { deferred, isValidObject } from '@pelora/utils';

import {
  LIFECYCLE_EVENTS,
  SERVICE_CHANNEL_CLOSE_CODE,
  SERVICE_CHANNEL_LOGIN_ATTEMPTS,
  SERVICE_CHANNEL_LOGIN_INTERVAL_MS,
  SERVICE_CHANNEL_OPEN_TIMEOUT_MS,
} from './constants';
import { Emitter, type Handler } from './Emitter';
import { JsonRpcClient, type JsonRpcPlatform } from './jsonRpc/JsonRpcClient';
import { ServiceChannelError } from './ServiceChannelError';
import { ServiceChannelState } from './ServiceChannelState';
import { SubscriptionCounter } from './SubscriptionCounter';

/** `callLimit` and `delay` say how a login that is answered with 403 is repeated. The rest goes to the server. */
export type LoginParams = { callLimit?: number; delay?: number; [name: string]: unknown };

const isForbiddenResponse = (outcome: unknown) => isValidObject(outcome) && outcome.code === 403;

/** One socket with its login and subscriptions. After each "connected" its user has to log in and subscribe again. */
export class ServiceChannelConnection {
  readonly #client: JsonRpcClient;
  readonly #events: Emitter;
  readonly #state = new ServiceChannelState();
  readonly #subscriptions = new SubscriptionCounter();
  readonly #logins = new Set<RepeatedCalls<unknown>>();
  /**
   * Set only while `#open` waits, so that a disconnect can end the waiting at once.
   */
  #failOpen: ((error: unknown) => void) | undefined;
  #isClosing = false;
  #disconnecting: Promise<number> | undefined;
  #disposing: Promise<void> | undefined;

  constructor(
    private readonly url: string,
    eventNames: readonly string[],
    private readonly platform: JsonRpcPlatform,
  ) {
    this.#events = new Emitter([...eventNames, ...LIFECYCLE_EVENTS]);
    this.#client = new JsonRpcClient(url, eventNames, platform);
    const { serverEvents, socketEvents } = this.#client;
    for (const name of eventNames) serverEvents.on(name, (params) => this.#events.emit(name, params));
    // The state changes before the event, so a handler of "connected" that logs in finds the
    // connection open.
    socketEvents.on('open', () => {
      this.#state.setOpen();
      this.#events.emit('connected');
    });
    socketEvents.on('close', (code) => {
      // Counts belong to one socket. If they outlived it, the next `subscribe` would take itself
      // for a second one and send nothing.
      this.#subscriptions.reset();
      this.#state.setClosed(Number(code));
    });
  }

  async connect(): Promise<void> {
    if (this.#disposing) throw ServiceChannelError.connectionDisposed();
    this.#isClosing = false;
    this.#client.setAutoReconnect(true);
    // Created before opening so that the `catch` can tell the timeout by identity from a socket
    // error, which gets wrapped.
    const timeout = ServiceChannelError.openTimedOut(this.url);
    try {
      await this.#open(timeout);
    } catch (error) {
      // Switched off before the close, which would otherwise count as a lost socket and lead to
      // another attempt.
      this.#client.setAutoReconnect(false);
      this.#client.close();
      this.#events.emit('connect-error', error);
      this.#state.setFailed();
      throw error === timeout ? timeout : ServiceChannelError.connectFailed(this.url, error);
    }
  }

  /** Gives the close code. */
  disconnect(): Promise<number> {
    // Calls made while closing share one result. It is forgotten afterwards, so that a later
    // connect can be followed by a real disconnect.
    this.#disconnecting ??= this.#close().finally(() => {
      this.#disconnecting = undefined;
    });
    return this.#disconnecting;
  }

  dispose(): Promise<void> {
    this.#disposing ??= this.#release();
    return this.#disposing;
  }

  /** An answer is not judged here, unless its code is 403: `{ code: 401 }` is a success. */
  async login({
    callLimit = SERVICE_CHANNEL_LOGIN_ATTEMPTS,
    delay = SERVICE_CHANNEL_LOGIN_INTERVAL_MS,
    ...params
  }: LoginParams): Promise<unknown> {
    // A 403 is repeated whether it arrives as a result or as an error, up to `callLimit` calls
    // with `delay` between them. Any other answer or error ends the login.
    const calls = repeatCalls(() => this.#client.login(params), {
      callLimit,
      delay,
      isFinalResult: (answer) => !isForbiddenResponse(answer),
      canRepeatAfter: isForbiddenResponse,
    });
    this.#logins.add(calls);
    try {
      const answer = await calls;
      // The socket may have closed while the answer was on its way, and a closed connection must
      // not become logged in.
      if (this.#state.isOpen) this.#state.setLoggedIn();
      this.#events.emit('login-success', answer);
      return answer;
    } catch (error) {
      // Whose socket broke meanwhile has not been refused, and logs in again after the next "connected".
      if (!this.#state.isClosed) this.#events.emit('login-error', error);
      throw error;
    } finally {
      this.#logins.delete(calls);
    }
  }

  call(method: string, params?: unknown): Promise<unknown> {
    return this.#client.call(method, params);
  }

  notify(method: string, params?: unknown): Promise<void> {
    return this.#client.notify(method, params);
  }

  listMethods(): Promise<unknown> {
    return this.#client.listMethods();
  }

  async subscribe(event: string, params?: unknown): Promise<void> {
    // The count rises before the request is sent, so a second equal subscription sends nothing
    // even while the first is unanswered.
    if (this.#subscriptions.add(event, params).shouldSubscribe) await this.#client.subscribe(event, params);
  }

  async unsubscribe(event: string, params?: unknown): Promise<void> {
    if (this.#subscriptions.remove(event, params).shouldUnsubscribe) await this.#client.unsubscribe(event, params);
  }

  on(event: string, handler: Handler): () => void {
    return this.#events.on(event, handler);
  }

  off(event: string, handler: Handler): void {
    this.#events.off(event, handler);
  }

  hasHandlers(event: string): boolean {
    return this.#events.hasHandlers(event);
  }

  async #open(timeout: Error): Promise<void> {
    // Opening, a socket error, the timeout and a disconnect compete to settle this promise. The
    // first one wins and later ones have no effect.
    const { promise, resolve, reject } = deferred();
    const { socketEvents } = this.#client;
    const ends = [
      socketEvents.on('open', () => resolve()),
      socketEvents.on('error', reject),
      this.platform.setTimer(() => reject(timeout), SERVICE_CHANNEL_OPEN_TIMEOUT_MS),
    ];
    // Set before "connecting" is emitted, because a handler of that event may call `disconnect`.
    // The promise is then already rejected, and the check of `#isClosing` keeps a socket from
    // being opened.
    this.#failOpen = reject;
    try {
      this.#events.emit('connecting');
      if (!this.#isClosing) this.#client.connect();
      await promise;
    } finally {
      this.#failOpen = undefined;
      for (const end of ends) end();
    }
  }

  async #close(): Promise<number> {
    this.#isClosing = true;
    this.#client.setAutoReconnect(false);
    this.#failOpen?.(ServiceChannelError.closedBeforeOpening());
    // Read before closing, so a socket lost earlier keeps its own code, such as 1006. Failing
    // that, the code of this close counts, and then the default.
    const earlierCode = this.#state.closeCode;
    try {
      this.#client.close();
    } catch (error) {
      throw ServiceChannelError.disconnectFailed(this.url, error);
    }
    return earlierCode ?? this.#state.closeCode ?? SERVICE_CHANNEL_CLOSE_CODE;
  }

  async #release(): Promise<void> {
    try {
      // The cleanup below runs even if closing fails, and that failure still reaches the caller.
      await this.disconnect();
    } finally {
      this.#subscriptions.reset();
      this.#events.removeAllHandlers();
      this.#client.removeAllHandlers();
      // Ends logins that wait for their next try. The handlers are gone by now, so a cancelled
      // login reports no "login-error" to them.
      for (const calls of this.#logins) calls.cancel();
    }
  }
}
