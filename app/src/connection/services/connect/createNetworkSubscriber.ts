/*
 * Joins two registrations at the network port under one set of disposers, so that they start and
 * end together.
 */
import { ReactionDisposers } from '@pelora/framework';
import type { NetworkEventsSubscriber } from '@pelora/voxlane';

import type { NetworkPort } from '../../ports';

/** The shell's news of the network, as the automatic connection takes them. */
export function createNetworkSubscriber(network: NetworkPort): NetworkEventsSubscriber {
  const subscriptions = new ReactionDisposers();
  return {
    subscribe({ onChange, onOnline, onOffline }) {
      // A second subscribe replaces the first instead of doubling its callbacks.
      subscriptions.unsubscribe();
      subscriptions.addDisposer(network.onChangeNetworkInterfaces(() => onChange()));
      try {
        subscriptions.addDisposer(
          network.onChangeNetworkOnlineStatus((isOnline) => (isOnline ? onOnline() : onOffline())),
        );
      } catch (error) {
        // Without this the first registration would outlive a failed subscribe.
        subscriptions.unsubscribe();
        throw error;
      }
    },
    unsubscribe: () => subscriptions.unsubscribe(),
  };
}
