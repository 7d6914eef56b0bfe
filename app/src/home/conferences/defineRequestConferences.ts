import { createDebugLogger } from '@pelora/features';
import { BackoffRequester, TimeoutRequester } from '@pelora/timeout-requester';
import { msPerDay } from '@pelora/utils';
import type { ConferencesByRole } from '@pelora/vcs-api';

import type { QuickStartInputs } from '../contracts';
import { getWaitForStart } from './conferenceEntries';
import { ConferencesRequester } from './ConferencesRequester';

export type ConferencesSources = Pick<
  QuickStartInputs,
  'appStateState' | 'requestInterval' | 'onChangeModeratorPermissions'
> & { serverApi: Pick<QuickStartInputs['serverApi'], 'requestConferences'> };

type Listeners = {
  onSuccessRequest: (result: ConferencesByRole) => void;
  onFailRequest: (error: unknown) => void;
  onStopRequest: () => void;
};

const debug = createDebugLogger('defineRequestConferences');
/** In ms, the most that the first one lasts. */
const PAUSE_AFTER_FAILURE = 10_000;

/**
 * Polls more slowly while the page is hidden, soon after a failure, and at once when the user gains or loses a moderator's
 * right or a planned conference begins.
 */
export function defineRequestConferences(options: ConferencesSources & Listeners) {
  const nextStart = new TimeoutRequester();
  const retries = new BackoffRequester(PAUSE_AFTER_FAILURE, options.requestInterval);
  const requester = new ConferencesRequester({
    requestInterval: options.requestInterval,
    hasIncreaseInterval: () => !options.appStateState.isReadyApp,
    request: async () => options.serverApi.requestConferences({}),
    onSuccess(result) {
      retries.reset();
      const wait = getWaitForStart(result, Date.now());
      // A timer can't wait for weeks, and another poll comes long before.
      if (wait < msPerDay) nextStart.request(rerun, wait);
      else nextStart.cancelRequest();
      options.onSuccessRequest(result);
    },
    onFail(error) {
      retries.request(rerun);
      options.onFailRequest(error);
    },
  });
  let isStarted = false;
  let unsubscribe: (() => void) | undefined;

  /** What asks for it may have outlived the list. */
  function rerun(): void {
    debug('maybeRestart', isStarted);
    if (isStarted) void requester.restart();
  }

  return {
    rerun,
    async start(): Promise<void> {
      isStarted = true;
      await requester.start();
      if (isStarted) unsubscribe ??= options.onChangeModeratorPermissions(rerun);
    },
    stop(): void {
      isStarted = false;
      requester.stop();
      nextStart.cancelRequest();
      retries.reset();
      unsubscribe?.();
      unsubscribe = undefined;
      options.onStopRequest();
    },
  };
}
