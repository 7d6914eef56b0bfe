/*
 * Keeps separate call statistics for the user and the session connection, and builds a panel for
 * each. The part names are composed from the connection kind, so one implementation serves both.
 * Collecting fills the store of its kind, and the panel of the same kind reads that store.
 */
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import type { ConnectionKind, FacadeSubscriber } from '../../connection';
import { createAsideContentObserver, createLateView } from '../../shared';
import { type CallStatisticsStore, createEmptyCallStatistics, defineCollectStatistics } from '../../statistics';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    sessionCallStatisticsStore: CallStatisticsStore;
    userCallStatisticsStore: CallStatisticsStore;
    collectStatistics: (kind: ConnectionKind) => FacadeSubscriber;
  }
}

/**
 * The name is a pattern over the connection kind: 'user' gives `userCallStatisticsStore`. The
 * lookups below build their keys the same way, so renaming such a part means changing the pattern
 * too.
 */
type Stores = `${ConnectionKind}CallStatisticsStore`;
type PanelNeeds = Needs<
  Stores | `${ConnectionKind}ConnectionStateStore` | 'appState' | 'navigation' | 'remoteMediaStore'
>;

export function createCallStatistics(
  parts: Needs<'constructOwnedModel' | `${ConnectionKind}ConnectionReference`>,
): Needs<Stores | 'collectStatistics'> {
  // One factory, called twice: the two connections share no figures, and a call on one leaves the
  // other's store alone.
  const stores = {
    sessionCallStatisticsStore: parts.constructOwnedModel(createEmptyCallStatistics),
    userCallStatisticsStore: parts.constructOwnedModel(createEmptyCallStatistics),
  };
  return {
    ...stores,
    collectStatistics: (kind) =>
      defineCollectStatistics({
        callStatisticsStore: stores[`${kind}CallStatisticsStore`],
        // Asked anew each time, so it follows the connection that the reference holds now. Without
        // a connection it is false; a purgatory room counts although no call is active there.
        hasAvailableToCollectCallStatistics() {
          const state = parts[`${kind}ConnectionReference`].get()?.state;
          return state !== undefined && (state.hasCallActive() || state.hasPurgatoryRoom());
        },
      }),
  };
}

function createStatisticsPanel(parts: PanelNeeds, kind: ConnectionKind): ComponentType {
  const store = parts[`${kind}CallStatisticsStore`];
  const hasActiveShare = () => parts[`${kind}ConnectionStateStore`].state.hasActiveShare();
  // The remote media store is the same for both kinds, whereas the share check above asks the
  // connection of the panel's own kind.
  const hasContentedStream = () => parts.remoteMediaStore.isExistContentedStream;
  const hasAvailableStatistics = () => parts.appState.componentsManager.hasAvailableStatistics();
  // The checks above are made once and passed as functions, so the header and the content read the
  // current state themselves and the panel need not be rebuilt.
  return createLateView(async () => {
    const { CallStatisticsContent, StatisticsHeaderAsideContent } = await import('../../statistics/late');
    return createAsideContentObserver({
      title: messagesDescriptors.statistics,
      isIndentationContainer: false,
      onClickClose: parts.navigation.toHome,
      HeaderContent: () => (
        <StatisticsHeaderAsideContent store={store} hasAvailableStatistics={hasAvailableStatistics} />
      ),
      Content: () => (
        <CallStatisticsContent store={store} hasActiveShare={hasActiveShare} hasContentedStream={hasContentedStream} />
      ),
    });
  });
}

/**
 * The kind is fixed here, so users of the panels need not know how the part names are composed.
 */
export const createUserStatisticsPanel = (parts: PanelNeeds) => createStatisticsPanel(parts, 'user');
export const createSessionStatisticsPanel = (parts: PanelNeeds) => createStatisticsPanel(parts, 'session');
