import type { Readable, Writable } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';

import { repeatCalls } from '@pelora/async';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

import { Emitter } from '../emitter';

export type Commands = ProtocolMapping.Commands;
export type ProtocolEvents = ProtocolMapping.Events;

type Parameters<Name extends keyof Commands> = Commands[Name]['paramsType'][0];

interface Message {
  id?: number;
  method?: string;
  params?: unknown;
  sessionId?: string;
  result?: unknown;
  error?: { message: string };
}

/** The browser refused a command. */
export class ProtocolError extends Error {
  override readonly name: string = 'ProtocolError';
  constructor(
    readonly method: string,
    reason: string,
  ) {
    super(`${method}: ${reason}`);
  }
}

/** The browser ended before it answered. */
export class BrowserEndedError extends ProtocolError {
  override readonly name = 'BrowserEndedError';
  constructor(method: string) {
    super(method, 'the browser has ended');
  }
}

/** While a page's first document takes its place, the browser refuses some orders. Gives them again until they are taken. */
export function repeatUntilActive<Result>(order: () => Promise<Result>): Promise<Result> {
  return repeatCalls(order, {
    delay: 20,
    callLimit: 250,
    canRepeatAfter: (error) => error instanceof ProtocolError && /not attached to an active page/i.test(error.message),
  });
}

/** Where commands go and events come from: one page, or the browser as a whole. */
export interface ProtocolSession {
  send<Name extends keyof Commands>(method: Name, parameters?: Parameters<Name>): Promise<Commands[Name]['returnType']>;
  on<Name extends keyof ProtocolEvents>(name: Name, listener: (...values: ProtocolEvents[Name]) => void): () => void;
}

/**
 * The debugging protocol over two pipes: JSON messages, each ended by a zero byte. Commands are written at once and
 * carried out in order, so a caller may send many without waiting.
 */
export class DevToolsPipe implements ProtocolSession {
  #lastId = 0;
  #isOpen = true;
  readonly #pending = new Map<number, { method: string; resolve(result: never): void; reject(error: Error): void }>();
  readonly #events = new Map<string | undefined, Emitter<ProtocolEvents>>();

  constructor(
    private readonly commands: Writable,
    answers: Readable,
  ) {
    // A browser that has ended can't be written to; its pending commands fail by the "close" of the answers.
    commands.on('error', () => {});
    const decoder = new StringDecoder('utf8');
    let parts: string[] = [];
    answers.on('data', (chunk: Buffer) => {
      const [end = '', ...rest] = decoder.write(chunk).split('\0');
      parts.push(end);
      for (const next of rest) {
        const text = parts.join('');
        parts = [next];
        this.#receive(JSON.parse(text) as Message);
      }
    });
    answers.on('error', () => {});
    answers.on('close', () => this.#close());
  }

  send<Name extends keyof Commands>(method: Name, parameters?: Parameters<Name>) {
    return this.#send(method, parameters, undefined);
  }

  on<Name extends keyof ProtocolEvents>(name: Name, listener: (...values: ProtocolEvents[Name]) => void): () => void {
    return this.#eventsOf(undefined).on(name, listener);
  }

  /** Commands to and events from one attached target. */
  session(sessionId: string): ProtocolSession {
    return {
      send: (method, parameters) => this.#send(method, parameters, sessionId),
      on: (name, listener) => this.#eventsOf(sessionId).on(name, listener),
    };
  }

  #send<Name extends keyof Commands>(
    method: Name,
    params: Parameters<Name> | undefined,
    sessionId: string | undefined,
  ): Promise<Commands[Name]['returnType']> {
    return new Promise((resolve, reject) => {
      if (!this.#isOpen) throw new BrowserEndedError(method);
      const id = ++this.#lastId;
      this.#pending.set(id, { method, resolve, reject });
      this.commands.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  #eventsOf(sessionId: string | undefined): Emitter<ProtocolEvents> {
    const events = this.#events.get(sessionId) ?? new Emitter<ProtocolEvents>();
    this.#events.set(sessionId, events);
    return events;
  }

  #receive(message: Message): void {
    if (message.id === undefined) {
      this.#events
        .get(message.sessionId)
        ?.emit(message.method as keyof ProtocolEvents, ...([message.params] as ProtocolEvents[keyof ProtocolEvents]));
      return;
    }
    const request = this.#pending.get(message.id);
    this.#pending.delete(message.id);
    if (message.error) request?.reject(new ProtocolError(request.method, message.error.message));
    else request?.resolve(message.result as never);
  }

  #close(): void {
    this.#isOpen = false;
    const requests = [...this.#pending.values()];
    this.#pending.clear();
    for (const { method, reject } of requests) reject(new BrowserEndedError(method));
  }
}
