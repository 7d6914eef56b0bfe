/*
 * Polls the settings of one conference and writes each answer into the store through the ports.
 * The interval requester sets the normal pace. A second refusal without a success in between
 * empties the settings and hands the retry to the slower backoff requester. A success or a stop
 * clears that memory, so the normal pace returns.
 */
import type { AbortableRequest } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import {
  BackoffRequester,
  createGuardedIntervalRequester,
  type GuardedIntervalRequester,
} from '@pelora/timeout-requester';
import { msPerMinute, msPerSecond } from '@pelora/utils';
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

/** Reads one conference again and again, but ever more seldom while it is gone or may not be read. */
export class RequesterConferenceSettings {
  readonly #requester: GuardedIntervalRequester<InConference, ConferenceRecord>;
  /**
   * Kept so that stop can abort a request that is still on its way.
   */
  #request: AbortableRequest<ConferenceRecord> | undefined;
  readonly #nextTry = new BackoffRequester(10 * msPerSecond, 5 * msPerMinute);
  #wasRefused = false;
  #isStarted = false;

  constructor({ serverApi, set, reset, ...timing }: SettingsRequestPorts) {
    this.#requester = createGuardedIntervalRequester({
      ...timing,
      request: (data: InConference) => {
        this.#request = serverApi.requestConference(data);
        return this.#request.promise;
      },
      // Refusals are forgotten before the settings are set, so a later single refusal is again
      // retried at the normal pace.
      onSuccess: (record) => {
        this.#forgetRefusals();
        set(mapServerConferenceToSettings(record));
      },
      onFail: (error, retry) => {
        debug('onFail', readErrorText(error, 'message'));
        const isRefused = isConferenceGoneOrDeniedError(error);
        // A server that is just busy may refuse once what it allows.
        if (isRefused && this.#wasRefused) {
          reset();
          this.#nextTry.request(retry);
        } else retry();
        // Set after the check above, so the first refusal takes the normal retry and keeps the
        // settings. Other failures in between don't clear it: refused, network error, refused
        // still counts as two.
        this.#wasRefused ||= isRefused;
      },
    });
  }

  start(data: InConference): void {
    this.#isStarted = true;
    this.#requester.start(data).catch(debug.resolveDebugByMessage('failed to start request conference by timeout:'));
  }

  /**
   * Does nothing unless polling is on, so a change of conference can't start it by accident.
   */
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
    this.#forgetRefusals();
  }

  #forgetRefusals() {
    this.#nextTry.reset();
    this.#wasRefused = false;
  }
}
