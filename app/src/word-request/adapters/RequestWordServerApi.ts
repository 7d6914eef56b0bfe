import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { has404Error, hasAborted, isServerTrouble } from '@pelora/fetch-json';
import type { ServerApiBinding } from '@pelora/sdk';
import { noop } from '@pelora/utils';
import type { ServerApi } from '@pelora/vcs-api';
import { reaction } from 'mobx';

import type { ConnectionPublicState, ConnectionState } from '../../connection';
import { isSameNumber } from '../../shared';
import type { AskedRoom } from '../AskedRoom';
import type { RequestWordState } from '../store/RequestWordModel';

type Operation = 'requestStatusWordRequest' | 'requestWord' | 'requestCancelWord' | 'hasUnauthorizedError';
type Notice = 'subscribeWordRequestAccepted' | 'subscribeWordRequestRejected';

export type RequestWordServerApiOptions = {
  serverApi: Pick<ServerApiBinding<ServerApi>, Operation>;
  connectionStateStore: {
    state: Pick<ConnectionPublicState, 'getConnectionSnapshot'>;
    executableActions: { [Name in Notice]: Pick<ConnectionState['executableActions'][Name], 'subscribe'> };
  };
  getRoom: () => string | undefined;
  askedRoom: AskedRoom;
  sendRequestWordEmotion: () => void;
  deleteRequestWordEmotion: () => void;
};

const logMissedAnswer = createDebugLogger('RequestWord: ServerApi').resolveDebugByMessage('no status');
const INACTIVE: RequestWordState = { isActive: false };

/** The user's request to speak in the room of the moment, and the moderator's answers. */
export class RequestWordServerApi {
  /**
   * The latest time that the user or a moderator has moved the hand; settled once the server has answered, or won't. It is true
   * where the server may have done what has failed here.
   */
  #move = Promise.resolve(false);

  constructor(private readonly options: RequestWordServerApiOptions) {}

  getData(): AbortableRequest<{ state: RequestWordState }> {
    const room = this.options.getRoom();
    const { promise, abort } = this.#inRoom((call) => this.options.serverApi.requestStatusWordRequest(call));
    const loading = promise.then(
      ({ isRequestedWord, isConfirmedRequestedWord, requestWordTimeLeft }): RequestWordState => {
        if (!isRequestedWord || isConfirmedRequestedWord) return INACTIVE;
        if (room === this.options.getRoom()) this.options.askedRoom.set(room);
        return { isActive: true, countDownMs: requestWordTimeLeft };
      },
      (error: unknown) => {
        // A webcast takes requests, but can't be asked about them.
        if (has404Error(error)) return INACTIVE;
        throw error;
      },
    );
    return { promise: loading.then((state) => ({ state })), abort };
  }

  startRequestWord(): AbortableRequest<RequestWordState> {
    const { askedRoom, getRoom, serverApi } = this.options;
    // After the countdown one may ask again while the server still keeps the first request.
    const isAwaited = askedRoom.has(getRoom());
    // Before the request: a moderator's answer may overtake the server's.
    askedRoom.set(getRoom());
    const { promise, abort } = this.#inRoom((call) => serverApi.requestWord(call));
    const asking = promise.then(
      ({ timeLeft }): RequestWordState => ({ isActive: true, countDownMs: timeLeft }),
      (error: unknown) => {
        // Also where only the answer is lost: whoever is told that it failed is not to go on air.
        if (!isAwaited && !hasAborted(error)) askedRoom.set(undefined);
        throw error;
      },
    );
    this.#move = asking.then(() => false, isServerTrouble);
    return { promise: asking, abort };
  }

  stopRequestWord(): AbortableRequest<void> {
    const { promise, abort } = this.#inRoom((call) => this.options.serverApi.requestCancelWord(call));
    const lowering = promise.then(() => this.options.askedRoom.set(undefined));
    this.#move = lowering.then(() => false, isServerTrouble);
    return { promise: lowering, abort };
  }

  /** `fill` takes what else has become of the request while the connection was away. */
  onAcceptedRequestWord(handler: (room: string) => void, fill: (state: RequestWordState) => void): () => void {
    const accept = this.#whenAwaited(handler);
    const { executableActions } = this.options.connectionStateStore;
    const stopListening = executableActions.subscribeWordRequestAccepted.subscribe(accept);
    const stopCatchingUp = this.#catchUp(accept, fill);
    return () => {
      stopListening();
      stopCatchingUp();
    };
  }

  onRejectedRequestWord(handler: () => void): () => void {
    return this.options.connectionStateStore.executableActions.subscribeWordRequestRejected.subscribe(
      this.#whenAwaited(handler),
    );
  }

  sendRequestWordEmotion(): void {
    this.options.sendRequestWordEmotion();
  }

  deleteRequestWordEmotion(): void {
    this.options.deleteRequestWordEmotion();
  }

  hasAbortedError(error: unknown): boolean {
    return hasAborted(error);
  }

  hasUnauthorizedError(error: unknown): boolean {
    return this.options.serverApi.hasUnauthorizedError(error);
  }

  /** Anybody can send such an answer. One that the user doesn't wait for would put her on air. */
  #whenAwaited(handler: (room: string) => void) {
    return ({ conference }: { conference: string }) => {
      const room = this.options.getRoom();
      if (isSameNumber(conference, room)) this.#move = Promise.resolve(false);
      if (room && this.options.askedRoom.take(conference)) handler(room);
    };
  }

  /** What a moderator answers while the connection is away isn't said again. */
  #catchUp(accept: (answer: { conference: string }) => void, fill: (state: RequestWordState) => void): () => void {
    const { askedRoom, connectionStateStore, getRoom, serverApi } = this.options;
    const load = async (signal: AbortSignal) => {
      const move = this.#move;
      const isUnclear = await move;
      const conference = getRoom();
      if (signal.aborted || !conference || !(isUnclear || askedRoom.has(conference))) return;
      const request = serverApi.requestStatusWordRequest({ conference });
      signal.addEventListener('abort', request.abort);
      const { isRequestedWord, isConfirmedRequestedWord, requestWordTimeLeft } = await request.promise;
      if (signal.aborted || move !== this.#move) return;
      if (isConfirmedRequestedWord) {
        accept({ conference });
        return;
      }
      askedRoom.set(isRequestedWord ? conference : undefined);
      fill(isRequestedWord ? { isActive: true, countDownMs: requestWordTimeLeft } : INACTIVE);
    };
    let loading = new AbortController();
    const stop = reaction(
      () => connectionStateStore.state.getConnectionSnapshot().state === 'connection:established',
      (isBack) => {
        loading.abort();
        loading = new AbortController();
        if (isBack) load(loading.signal).catch(logMissedAnswer);
      },
    );
    return () => {
      stop();
      loading.abort();
    };
  }

  #inRoom<Result>(request: (call: { conference: string }) => AbortableRequest<Result>): AbortableRequest<Result> {
    try {
      const conference = this.options.getRoom();
      if (!conference) throw new Error('The room of the word request is missing');
      return request({ conference });
    } catch (error) {
      return { promise: Promise.reject(error), abort: noop };
    }
  }
}
