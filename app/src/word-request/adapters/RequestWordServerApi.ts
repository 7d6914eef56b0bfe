import type { AbortableRequest } from '@pelora/async';
import { has404Error, hasAborted } from '@pelora/fetch-json';
import type { ServerApiBinding } from '@pelora/sdk';
import { noop } from '@pelora/utils';
import type { ServerApi } from '@pelora/vcs-api';

import type { ConnectionState } from '../../connection';
import type { RequestWordState } from '../store/RequestWordModel';

type Operation = 'requestStatusWordRequest' | 'requestWord' | 'requestCancelWord' | 'hasUnauthorizedError';
type Notice = 'subscribeWordRequestAccepted' | 'subscribeWordRequestRejected';

export type RequestWordServerApiOptions = {
  serverApi: Pick<ServerApiBinding<ServerApi>, Operation>;
  connectionStateStore: {
    executableActions: { [Name in Notice]: Pick<ConnectionState['executableActions'][Name], 'subscribe'> };
  };
  getRoom: () => string | undefined;
  sendRequestWordEmotion: () => void;
  deleteRequestWordEmotion: () => void;
};

const INACTIVE: RequestWordState = { isActive: false };

/** The user's request to speak in the room of the moment, and the moderator's answers. */
export class RequestWordServerApi {
  constructor(private readonly options: RequestWordServerApiOptions) {}

  getData(): AbortableRequest<{ state: RequestWordState }> {
    const { promise, abort } = this.#inRoom((call) => this.options.serverApi.requestStatusWordRequest(call));
    const loading = promise.then(
      ({ isRequestedWord, isConfirmedRequestedWord, requestWordTimeLeft }): RequestWordState =>
        isRequestedWord && !isConfirmedRequestedWord ? { isActive: true, countDownMs: requestWordTimeLeft } : INACTIVE,
      (error: unknown) => {
        // A webcast takes requests, but can't be asked about them.
        if (has404Error(error)) return INACTIVE;
        throw error;
      },
    );
    return { promise: loading.then((state) => ({ state })), abort };
  }

  startRequestWord(): AbortableRequest<RequestWordState> {
    const { promise, abort } = this.#inRoom((call) => this.options.serverApi.requestWord(call));
    return { promise: promise.then(({ timeLeft }) => ({ isActive: true, countDownMs: timeLeft })), abort };
  }

  stopRequestWord(): AbortableRequest<void> {
    return this.#inRoom((call) => this.options.serverApi.requestCancelWord(call));
  }

  onAcceptedRequestWord(handler: (room: string) => void): () => void {
    return this.options.connectionStateStore.executableActions.subscribeWordRequestAccepted.subscribe(() => {
      const room = this.options.getRoom();
      if (room) handler(room);
    });
  }

  onRejectedRequestWord(handler: () => void): () => void {
    return this.options.connectionStateStore.executableActions.subscribeWordRequestRejected.subscribe(handler);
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
