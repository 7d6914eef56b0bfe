/*
 * Reports the conference number of the watched stream to the server at intervals. A reaction on
 * that number drives the requester: a new number starts it for that conference, and the lack of
 * one stops it.
 */
import { createDebugLogger } from '@pelora/features';
import { createIntervalRequester } from '@pelora/timeout-requester';
import { reaction } from 'mobx';

import { createLoggedStarter } from '../../live-conference';
import type { StreamsStore } from '../contracts';

type Inputs = {
  streamsStore: Pick<StreamsStore, 'activeStream'>;
  appStateStore: { readonly isReadyApp: boolean };
  serverApi: { requestWebcastStatus(call: { conference: string }): Promise<unknown> };
  requestInterval: number;
};

const debug = createDebugLogger('defineRequestWebcastStatus');

/** Tells the server again and again which stream the user watches: it soon forgets a viewer who falls silent. */
export function defineRequestWebcastStatus({ streamsStore, appStateStore, serverApi, requestInterval }: Inputs) {
  const requester = createIntervalRequester({
    requestInterval,
    hasIncreaseInterval: () => !appStateStore.isReadyApp,
    isDontStopOnFail: true,
    request: (conference: string) => serverApi.requestWebcastStatus({ conference }),
    onFail: (error) => debug('onFail', error),
  });
  let stopWatching: (() => void) | undefined;

  const stop = () => {
    // Without this the next change of stream would start the requester again. The disposer is kept
    // afterwards, as calling a MobX disposer twice does no harm.
    stopWatching?.();
    requester.stop();
  };
  const start = () => {
    stop();
    // A refresh of the list that leaves the number as it was doesn't disturb the requester, since
    // the effect runs only for a different value.
    stopWatching = reaction(
      () => streamsStore.activeStream?.number,
      (conference) => (conference ? requester.start(conference) : requester.stop()),
      { fireImmediately: true },
    );
  };
  return createLoggedStarter({ start, stop }, debug);
}
