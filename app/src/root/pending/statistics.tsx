/*
 * Fills the statistics parts with inert values, so that code which reads the stores, collects
 * statistics or opens the two panels has something to work with while nothing is measured.
 */
import { messagesDescriptors } from '@pelora/translations';
import { noop } from '@pelora/utils';

import type { ConnectionKind, FacadeSubscriber } from '../../connection';
import type { CallStatisticsStore } from '../../statistics';
import type { Needs } from '../parts';
import { emptyPanel } from './standIns';

declare module '../parts' {
  interface Parts {
    sessionCallStatisticsStore: CallStatisticsStore;
    userCallStatisticsStore: CallStatisticsStore;
    collectStatistics: (kind: ConnectionKind) => FacadeSubscriber;
  }
}

export function createCallStatistics(): Needs<
  'sessionCallStatisticsStore' | 'userCallStatisticsStore' | 'collectStatistics'
> {
  return {
    sessionCallStatisticsStore: { isAvailable: false },
    userCallStatisticsStore: { isAvailable: false },
    // Two calls are needed before noop comes out: the kind gives a subscriber, and the subscriber
    // gives noop.
    collectStatistics: () => () => noop,
  };
}

export const createUserStatisticsPanel = emptyPanel(messagesDescriptors.statistics);
export const createSessionStatisticsPanel = emptyPanel(messagesDescriptors.statistics);
