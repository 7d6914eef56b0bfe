import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { createGuardedIntervalRequester, type GuardedIntervalRequester } from '@pelora/timeout-requester';
import { type ConferenceRecord, readErrorText } from '@pelora/vcs-api';

import type { ConferenceSettings } from '../contracts';
import { isConferenceGoneOrDeniedError } from '../errors';
import { mapServerConferenceToSettings } from '../store/ConferenceSettingsModel';

export type InConference = { conference: string };

export type SettingsRequestPorts = Pick<ConferenceSettings, 'set' | 'reset'> & {
  serverApi: { requestConference(call: InConference): AbortableRequest<ConferenceRecord> };
  requestInterval: number;
  hasIncreaseInterval: () => boolean;
  whenPossibleRequest: () => Promise<unknown>;
};

const debug = createDebugLogger('RequesterConferenceSettings');

/** Reads one conference again and again, until it is gone or may no longer be read. */
export class RequesterConferenceSettings {
  readonly #requester: GuardedIntervalRequester<InConference, ConferenceRecord>;
  #request: AbortableRequest<ConferenceRecord> | undefined;
  #isStarted = false;

  constructor({ serverApi, set, reset, ...timing }: SettingsRequestPorts) {
    this.#requester = createGuardedIntervalRequester({
      ...timing,
      request: (data: InConference) => {
        this.#request = serverApi.requestConference(data);
        return this.#request.promise;
      },
      onSuccess: (record) => set(mapServerConferenceToSettings(record)),
      onFail: (error, retry) => {
        debug('onFail', readErrorText(error, 'message'));
        if (isConferenceGoneOrDeniedError(error)) reset();
        else retry();
      },
    });
  }

  start(data: InConference): void {
    this.#isStarted = true;
    this.#requester.start(data).catch(debug.resolveDebugByMessage('failed to start request conference by timeout:'));
  }

  restart(data: InConference): void {
    if (!this.#isStarted) return;
    this.stop();
    this.start(data);
  }

  stop(): void {
    this.#isStarted = false;
    this.#requester.stop();
    this.#request?.abort();
    this.#request = undefined;
  }
}
