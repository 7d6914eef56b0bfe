/*
 * Reads a conference's feature record at an interval and writes it as flags into the features
 * store. One entry point follows the rooms that a connection enters and leaves, between start and
 * stop; the other follows the observable number of the watched stream until the returned function
 * is called. Both hand the conference to a requester of their own, where a run ends the former one
 * before it asks for the new record. A good answer marks the store as synced, and a failed one
 * marks it as failed unless good flags are already there.
 */
import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { createIntervalRequester, type IntervalRequester } from '@pelora/timeout-requester';
import { type ConferenceFeatures as FeatureRecord, readErrorText } from '@pelora/vcs-api';
import { reaction } from 'mobx';

import type { ConnectionState } from '../../connection';
import type { ConferenceFeatures, ConferenceStore } from '../contracts';
import { mapServerFeaturesToFlags } from '../store/ConferenceFeaturesModel';
import { createLoggedStarter } from './createLoggedStarter';
import type { InConference } from './RequesterConferenceSettings';

type FeaturesInputs = {
  serverApi: { requestConferenceFeaturesOrFail(call: InConference): AbortableRequest<FeatureRecord> };
  conferenceStore: Pick<ConferenceStore, 'conferenceFeatures'>;
  requestInterval: number;
};

const debug = createDebugLogger('ConferenceFeaturesRequester');

/** Reads the features of one conference again and again, also after a failure. */
class ConferenceFeaturesRequester {
  readonly #features: ConferenceFeatures;
  readonly #requester: IntervalRequester<InConference, FeatureRecord>;
  #request: AbortableRequest<FeatureRecord> | undefined;
  /**
   * Tells whether the store's contents may come from this requester. It is set in run and cleared
   * in stop, so a second stop in a row does nothing.
   */
  #isRunning = false;

  constructor({ serverApi, conferenceStore, requestInterval }: FeaturesInputs) {
    this.#features = conferenceStore.conferenceFeatures;
    this.#requester = createIntervalRequester({
      requestInterval,
      isDontStopOnFail: true,
      request: (data: InConference) => {
        // Kept so that stop can abort the call that was made last.
        this.#request = serverApi.requestConferenceFeaturesOrFail(data);
        return this.#request.promise;
      },
      onSuccess: (record) => this.#features.setWithSyncedStatus(mapServerFeaturesToFlags(record)),
      onFail: (error) => {
        debug('onFail', readErrorText(error, 'message'));
        // What is known of this conference holds: its buttons, and the room's channel with them, would go for nothing.
        if (!this.#features.isSuccessRequestStatus) this.#features.setFailStatus();
      },
    });
  }

  run(data: InConference): void {
    this.stop();
    this.#isRunning = true;
    // The other requester may have left the status at success in the same store. Without idle
    // here, a first failure would pass for one after good flags, and the old conference's flags
    // would go on showing.
    this.#features.resetStatus();
    this.#requester.start(data);
  }

  /** The user's call and the watched stream fill one store, so only the requester that has run empties it. */
  stop(): void {
    if (!this.#isRunning) return;
    this.#isRunning = false;
    this.#requester.stop();
    this.#request?.abort();
    this.#features.reset();
  }
}

export function defineSyncCallConferenceFeatures({
  connection,
  ...inputs
}: FeaturesInputs & { connection: Pick<ConnectionState, 'executableActions'> }) {
  const requester = new ConferenceFeaturesRequester(inputs);
  let unsubscribe: (() => void) | undefined;

  const stop = () => {
    unsubscribe?.();
    unsubscribe = undefined;
    requester.stop();
  };
  const start = () => {
    // A second start would otherwise leave the first subscription alive with nothing left to end
    // it.
    stop();
    unsubscribe = connection.executableActions.subscribeChangeRoom.subscribe({
      onChangeRoom: (conference) => requester.run({ conference }),
      onLeaveRoom: () => requester.stop(),
    });
  };
  return createLoggedStarter({ start, stop }, createDebugLogger('defineSyncCallConferenceFeatures'));
}

/** Polls the features of whichever stream is being watched. Returns the end of it. */
export function bindStreamConferenceFeatures({
  getActiveStreamNumber,
  ...inputs
}: FeaturesInputs & { getActiveStreamNumber: () => string | undefined }): () => void {
  const requester = new ConferenceFeaturesRequester(inputs);
  // The effect runs at once for the present number and then when the number changes, so polling
  // needs no separate start.
  const stopWatching = reaction(
    getActiveStreamNumber,
    (conference) => (conference ? requester.run({ conference }) : requester.stop()),
    { fireImmediately: true },
  );
  return () => {
    // The watch ends first, so a later change of the number can't start the requester again.
    stopWatching();
    requester.stop();
  };
}
