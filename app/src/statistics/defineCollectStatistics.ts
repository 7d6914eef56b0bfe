/*
 * Feeds call samples from a connector into a statistics store. The outer function binds the store
 * and options, and the function it returns binds one facade and gives back its disposer. A watched
 * predicate then starts and ends the collecting.
 */
import { createDebugLogger } from '@pelora/features';
import { togglePredicateReaction } from '@pelora/framework';
import type { CollectedStatistics, SipConnectorFacade } from '@pelora/voxlane';

import type { CallStatisticsStore } from './model/CallStatistics';

type CollectStatisticsOptions = {
  callStatisticsStore: CallStatisticsStore;
  /** Observable. Only its changes count, not its value at the start. */
  hasAvailableToCollectCallStatistics: () => boolean;
  logStatistics?: (message: string, summary: object) => void;
  /** While it is false, what the connector tells is ignored. */
  isActive?: () => boolean;
};

/** Copies the connector's samples into the store while a call lasts, and logs a summary at its end. */
export function defineCollectStatistics({
  callStatisticsStore: store,
  hasAvailableToCollectCallStatistics,
  logStatistics = createDebugLogger('defineCollectStatistics'),
  isActive = () => true,
}: CollectStatisticsOptions) {
  // The figures are read before the reset, which would wipe them. A failing logger ends in a
  // warning, so it can't break the end of the call.
  function summarizeAndReset(): void {
    const { packetsLost, packetsReceived, durationTime } = store.inbound.video.inboundRtp;
    const summary = { video: { packetsLost, packetsReceived, durationTime } };
    store.reset();
    try {
      logStatistics('session statistics', summary);
    } catch {
      console.warn('Failed to log session statistics', summary);
    }
  }

  return (facade: Pick<SipConnectorFacade, 'on' | 'off'>): (() => void) => {
    let isCollecting = false;
    const handleCollected = (sample: CollectedStatistics) => {
      // The flag also stops a sample that still arrives when unsubscribing has failed.
      if (isCollecting && isActive()) store.setStatistics(sample);
    };
    const handleStopped = () => {
      if (isCollecting && isActive()) store.reset();
    };

    function start(): void {
      isCollecting = true;
      store.updateAllStartedTimestamps();
      facade.on('stats:collected', handleCollected);
      facade.on('stats:stopped', handleStopped);
    }

    function end(): void {
      // Both the predicate and the disposer can lead here; the flag lets the summary be made once
      // for each start.
      if (!isCollecting) return;
      isCollecting = false;
      // Nested so that a failure to remove one handler still removes the other and still clears
      // the store; the error goes on to the caller afterwards.
      try {
        facade.off('stats:collected', handleCollected);
      } finally {
        try {
          facade.off('stats:stopped', handleStopped);
        } finally {
          summarizeAndReset();
        }
      }
    }

    const stopWatching = togglePredicateReaction(hasAvailableToCollectCallStatistics, start, end);
    // Watching stops first, so no new start can follow the last end.
    return () => {
      stopWatching();
      end();
    };
  };
}
