import { createDebugLogger } from '@pelora/features';
import type { ConferencesByRole } from '@pelora/vcs-api';

import type { QuickStartInputs } from '../contracts';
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

/** Polls more slowly while the page is hidden, and at once when the user gains or loses a moderator's right. */
export function defineRequestConferences(options: ConferencesSources & Listeners) {
  const requester = new ConferencesRequester({
    requestInterval: options.requestInterval,
    hasIncreaseInterval: () => !options.appStateState.isReadyApp,
    request: async () => options.serverApi.requestConferences({}),
    onSuccess: options.onSuccessRequest,
    onFail: options.onFailRequest,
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
      unsubscribe?.();
      unsubscribe = undefined;
      options.onStopRequest();
    },
  };
}
