import { createDebugLogger } from '@pelora/features';
import { createIntervalRequester, type IntervalRequester } from '@pelora/timeout-requester';
import type { StreamWithPreview } from '@pelora/vcs-api';
import { compareShallow, reaction } from 'mobx';

import type { StreamFields, StreamsStore } from '../contracts';

type Inputs = {
  streamsStore: StreamsStore;
  appStateStore: { readonly isVisible: boolean };
  connectionStateStore: { state: { hasCallActive(): boolean } };
  serverApi: { requestStreamsWithPreview(call: object): Promise<StreamWithPreview[]> };
  requestInterval: number;
};

const debug = createDebugLogger('RequestUpdateStreams');

const toFields = ({ hls, online, ...stream }: StreamWithPreview): StreamFields => ({
  ...stream,
  id: stream.number,
  src: hls.src,
  online: Number(online),
});

function revokePreviews(streams: readonly StreamWithPreview[]): void {
  for (const { preview } of streams) if (preview) URL.revokeObjectURL(preview);
}

/** Keeps the list of streams fresh during a call, while one is watched, and while the window is visible. */
export class RequestUpdateStreams {
  readonly #inputs: Inputs;
  readonly #requester: IntervalRequester<symbol, void>;
  #stopWatching: (() => void) | undefined;
  /** Of the polling under way. An answer to an earlier one isn't wanted. */
  #run: symbol | undefined;
  /** The last answer was a failure. */
  #hasFailed = false;
  /** The answer whose previews are in the store. */
  #shown: readonly StreamWithPreview[] = [];

  constructor(inputs: Inputs) {
    this.#inputs = inputs;
    this.#requester = createIntervalRequester({
      requestInterval: inputs.requestInterval,
      isDontStopOnFail: true,
      request: (run: symbol) => this.#update(run),
      onFail: (error) => {
        debug('onFail', error);
        const { isAvailable, isActiveStream, awaitedStreamId } = inputs.streamsStore;
        // What somebody watches comes from elsewhere, and may well go on.
        const isForgiven = isActiveStream || (isAvailable && awaitedStreamId === undefined && !this.#hasFailed);
        this.#hasFailed = true;
        if (!isForgiven) this.#forget();
      },
    });
  }

  start(): void {
    this.stop();
    debug('start');
    const { streamsStore, appStateStore, connectionStateStore } = this.#inputs;
    // Each reason is watched by itself: after a failure, a change of any of them is the cue to ask at once.
    this.#stopWatching = reaction(
      () => [
        connectionStateStore.state.hasCallActive(),
        streamsStore.isActiveStream,
        streamsStore.awaitedStreamId !== undefined,
        appStateStore.isVisible,
      ],
      (reasons) => (reasons.includes(true) ? this.#startPolling() : this.#stopPolling()),
      { fireImmediately: true, equals: compareShallow },
    );
  }

  stop(): void {
    if (!this.#stopWatching) return;
    debug('stop');
    this.#stopWatching();
    this.#stopWatching = undefined;
    this.#stopPolling();
  }

  restart(): void {
    this.start();
  }

  #startPolling(): void {
    const { streamsStore } = this.#inputs;
    const isUrgent = this.#hasFailed || streamsStore.isNotAvailable || streamsStore.awaitedStreamId !== undefined;
    if (this.#run && !isUrgent) return;
    this.#run = Symbol('run');
    if (!streamsStore.isAvailable) streamsStore.setRequested();
    this.#requester.start(this.#run);
  }

  #stopPolling(): void {
    this.#requester.stop();
    this.#run = undefined;
    this.#hasFailed = false;
    this.#forget();
  }

  #forget(): void {
    this.#inputs.streamsStore.setNotAvailableAndResetStreams();
    this.#replaceShown([]);
  }

  async #update(run: symbol): Promise<void> {
    const streams = await this.#inputs.serverApi.requestStreamsWithPreview({});
    if (run !== this.#run) {
      revokePreviews(streams);
      return;
    }
    this.#hasFailed = false;
    this.#replaceShown(streams);
    this.#inputs.streamsStore.setAvailableAndUpdateStreams(streams.map(toFields));
  }

  #replaceShown(streams: readonly StreamWithPreview[]): void {
    revokePreviews(this.#shown);
    this.#shown = streams;
  }
}
