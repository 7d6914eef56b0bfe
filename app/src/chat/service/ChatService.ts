/*
 * Keeps the chat of one conference up to date by polling, and passes what changes on to
 * subscribers as events. `start` makes a fresh worker that holds the state of that run; a poll
 * merges its answer into the worker's map and then plans the next one. After waiting for the
 * server the code compares its worker with `#worker`, so that answers for a stopped or replaced
 * run cause no events. Sending and deleting go through `#change`, which works on the same map
 * alongside the polls and turns a failure into a `false` result.
 */
import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { hasAborted } from '@pelora/fetch-json';
import { OfferRequestEmitter } from '@pelora/framework';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { isValidObject } from '@pelora/utils';
import type { ChatMessage as ServerMessage } from '@pelora/vcs-api';

import type { BoundChatApi } from '../contracts';

export const CHAT_REQUEST_TIMEOUT_MS = 4000;
/**
 * Failures in a row: an answer taken in sets the count back to 0.
 */
const MAX_FAILED_REQUESTS = 3;

type Payloads = {
  'all-messages-receive': { messages: ServerMessage[] };
  'participants-count': { participantsOnline: number };
  'to-ban': void;
  'lift-ban': void;
  error: unknown;
  started: void;
  stopped: void;
};
export type ChatServiceEvent = keyof Payloads;

/** Made anew at each start, so an answer can tell whether it still belongs to the running chat. */
type Worker = {
  readonly conference: string;
  readonly messagesMap: Map<string, ServerMessage>;
  /** What the user has deleted, whatever the server still lists. */
  readonly deletedIds: Set<string>;
  baned: boolean;
  participants: number;
  failedRequestsCount: number;
  /** Without it the next poll fetches all messages. */
  lastID?: string;
  poll?: AbortableRequest<unknown>;
};

const debug = createDebugLogger('ChatService');

/** Polls the messages of one conference, and sends and deletes the user's. */
export class ChatService {
  readonly #serverApi: BoundChatApi;
  readonly #timeoutRequest: number;
  readonly #nextPoll = new TimeoutRequester();
  readonly #events: { [Name in ChatServiceEvent]: OfferRequestEmitter<Payloads[Name]> } = {
    'all-messages-receive': new OfferRequestEmitter(),
    'participants-count': new OfferRequestEmitter(),
    'to-ban': new OfferRequestEmitter(),
    'lift-ban': new OfferRequestEmitter(),
    error: new OfferRequestEmitter(),
    started: new OfferRequestEmitter(),
    stopped: new OfferRequestEmitter(),
  };
  #worker: Worker | undefined;

  /**
   * Private methods exist before the fields are initialized, so `#resolveOn` can be called here;
   * it looks the emitter up when somebody subscribes.
   */
  readonly onStarted = this.#resolveOn('started');
  readonly onStopped = this.#resolveOn('stopped');
  readonly onError = this.#resolveOn('error');
  readonly onReceiveMessages = this.#resolveOn('all-messages-receive');
  readonly onBan = this.#resolveOn('to-ban');
  readonly onLiftBan = this.#resolveOn('lift-ban');
  readonly onCountParticipants = this.#resolveOn('participants-count');

  constructor({
    serverApi,
    timeoutRequest = CHAT_REQUEST_TIMEOUT_MS,
  }: {
    serverApi: BoundChatApi;
    timeoutRequest?: number;
  }) {
    this.#serverApi = serverApi;
    this.#timeoutRequest = timeoutRequest;
  }

  get isStarted(): boolean {
    return this.#worker !== undefined;
  }

  /** A running chat begins anew. */
  start({ conference }: { conference: string }): void {
    // Before the worker is replaced, since `#cancelPolling` aborts the request of the current one.
    // No `stopped` event goes out for the old run.
    this.#cancelPolling();
    const worker: Worker = {
      conference,
      messagesMap: new Map(),
      deletedIds: new Set(),
      baned: false,
      participants: 0,
      failedRequestsCount: 0,
    };
    this.#worker = worker;
    this.#events.started.offerRequest();
    // Without a conference the chat counts as started but doesn't poll, and subscribers get an
    // error after `started`.
    if (conference) void this.#poll(worker);
    else this.#reportMissingConference();
  }

  stop(): void {
    if (!this.#worker) return;
    this.#cancelPolling();
    this.#worker = undefined;
    this.#events.stopped.offerRequest();
  }

  wait(event: 'started' | 'stopped'): Promise<void> {
    return new Promise((resolve) => {
      const off = this.#events[event].onOfferRequest(() => {
        off();
        resolve();
      });
    });
  }

  /** Tells whether the server took it, also when the chat has stopped meanwhile. */
  sendMessage(text: string): Promise<boolean> {
    return this.#change(async ({ conference, messagesMap }) => {
      const message = await this.#serverApi.chatAPI.requestSendMessage({ conference, text }).promise;
      messagesMap.set(String(message.id), message);
    });
  }

  /** The message leaves the list at once. The server refuses to delete it twice, so a second click asks for nothing. */
  deleteMessage(id: string | number): Promise<boolean> {
    return this.#change(async (worker) => {
      const { conference, messagesMap, deletedIds } = worker;
      if (deletedIds.has(String(id))) return;
      deletedIds.add(String(id));
      // The filter over `deletedIds` hides the message before the server has answered; the map
      // loses it after the server agrees.
      this.#reportMessages(worker);
      await this.#serverApi.chatAPI.requestDeleteMessage({ conference, id: String(id) }).promise;
      messagesMap.delete(String(id));
    });
  }

  async #change(request: (worker: Worker) => Promise<void>): Promise<boolean> {
    const worker = this.#worker;
    if (!worker?.conference) {
      this.#reportMissingConference();
      return false;
    }
    try {
      await request(worker);
    } catch (error) {
      if (worker === this.#worker) this.#reportError(error);
      return false;
    }
    // The server has done it even if the run is over, hence `true` either way, but a list from an
    // old run must not reach the subscribers.
    if (worker === this.#worker) this.#reportMessages(worker);
    return true;
  }

  async #poll(worker: Worker): Promise<void> {
    if (worker !== this.#worker) return;
    try {
      const { conference, messagesMap, lastID = '0' } = worker;
      const knownIds = [...messagesMap.keys()];
      const poll = this.#serverApi.chatAPI.requestMessages({ conference, lastID });
      worker.poll = poll;
      const { json, headers } = await poll.promise;
      if (worker !== this.#worker) return;
      this.#takeAnswer(worker, json.data.messages, headers, knownIds);
      worker.failedRequestsCount = 0;
    } catch (error) {
      if (worker !== this.#worker) return;
      // An answer without the expected `data` counts as well, since it is read inside the `try`.
      worker.failedRequestsCount += 1;
      debug('failed poll', worker.failedRequestsCount);
      if (worker.failedRequestsCount >= MAX_FAILED_REQUESTS && !hasAborted(error)) {
        // On the third failure `stopped` goes out before `error`. With the worker gone, the check
        // below plans no further poll.
        this.stop();
        this.#reportError(error);
      }
    }
    // The pause begins after the answer is handled, so two polls of a run don't overlap.
    if (worker === this.#worker) this.#nextPoll.request(() => void this.#poll(worker), this.#timeoutRequest);
  }

  /** `knownIds` are those from before the request: what the user has sent since then isn't in the answer, and stays. */
  #takeAnswer(worker: Worker, messages: readonly ServerMessage[], headers: Headers, knownIds: readonly string[]): void {
    const { messagesMap, baned: wasBanned, participants: participantsBefore } = worker;
    // Taken after the wait, so it counts a message sent meanwhile. `#change` reports that one;
    // when a poll with `lastID` brings it again, the size stays the same and no second event
    // follows.
    const sizeBefore = messagesMap.size;
    const isFirst = worker.lastID === undefined;
    // Compared with the map's size below. If the map has messages 1 to 3, the user sends 4 during
    // the request and the answer's total is still 3, then 4 !== 3 drops `lastID`, and the next
    // poll fetches from '0'.
    const total = Number(headers.get('X-Pelora-Total'));
    const lastID = headers.get('X-Pelora-Last-ID') ?? 'undefined';
    const isEmptied = !isFirst && total === 0;

    // A full fetch replaces the old list, and a total of 0 clears it, as no new messages would
    // overwrite it.
    if (isFirst || isEmptied) for (const id of knownIds) messagesMap.delete(id);
    for (const message of messages) messagesMap.set(String(message.id), message);
    worker.baned = Number(headers.get('X-Pelora-Ban')) === 1;
    worker.participants = Number(headers.get('X-Pelora-Online'));
    // The server doesn't name what was deleted: a count that differs is the only sign of it.
    worker.lastID = lastID === 'undefined' || isEmptied || messagesMap.size !== total ? undefined : lastID;

    // A new worker begins with 0 participants and no ban, so a first answer with the same values
    // sends neither event.
    if (worker.participants !== participantsBefore)
      this.#events['participants-count'].offerRequest({ participantsOnline: worker.participants });
    if (isFirst || messagesMap.size !== sizeBefore) this.#reportMessages(worker);
    if (worker.baned !== wasBanned) this.#events[worker.baned ? 'to-ban' : 'lift-ban'].offerRequest();
  }

  #cancelPolling(): void {
    this.#nextPoll.cancelRequest();
    this.#worker?.poll?.abort();
  }

  /** In the server's order: what others wrote shortly before the user's own message comes in after it. */
  #reportMessages({ messagesMap, deletedIds }: Worker): void {
    // Ids are compared as numbers, since as strings '10' would come before '9'.
    const messages = [...messagesMap.values()]
      .filter(({ id }) => !deletedIds.has(String(id)))
      .toSorted((one, other) => Number(one.id) - Number(other.id));
    this.#events['all-messages-receive'].offerRequest({ messages });
  }

  #reportError(error: unknown): void {
    // Subscribers get the `json` of the error where it carries one, otherwise the error itself.
    this.#events.error.offerRequest((isValidObject(error) && error.json) || error);
  }

  #reportMissingConference(): void {
    this.#reportError(new Error('Not enough data'));
  }

  #resolveOn<Name extends ChatServiceEvent>(event: Name) {
    return (handler: (payload: Payloads[Name]) => void): (() => void) => this.#events[event].onOfferRequest(handler);
  }
}
