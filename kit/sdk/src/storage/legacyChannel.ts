/*
 * Wraps one `BroadcastChannel`, by which a page tells the others that something has changed and
 * hears it from them. The channel is opened by the first `publish` or `subscribe` and kept until
 * `dispose`, after which both throw. Messages from elsewhere and the page's own notices end alike
 * in `notify`, which calls the subscribed listeners.
 */
import { runCleanups } from '@pelora/async';

import { ApplicationSdkStorageError } from './storageError';

/** Tells every page of the origin, this one too, to read the fence again. It carries nothing else. */
export interface LegacyChannelPort {
  publish(): void;
  subscribe(listener: () => void): () => void;
  dispose(): void;
}

const NAME = 'pelora:application-sdk:legacy';

export function createLegacyChannel(): LegacyChannelPort {
  const subscriptions = new Set<{ listener: () => void }>();
  let isDisposed = false;
  let channel: BroadcastChannel | undefined;

  function notify() {
    // Works on a copy, and looks again when each turn comes: a listener that an earlier one has
    // unsubscribed is no longer called.
    const calls = [...subscriptions].map((subscription) => () => {
      if (subscriptions.has(subscription)) subscription.listener();
    });
    runCleanups(calls, 'Application SDK legacy channel listener failed');
  }

  function open(): BroadcastChannel {
    if (isDisposed) throw new ApplicationSdkStorageError('LEGACY_CHANNEL_CLOSED');
    if (!globalThis.BroadcastChannel) throw new ApplicationSdkStorageError('LEGACY_CHANNEL_UNAVAILABLE');
    if (!channel) {
      channel = new BroadcastChannel(NAME);
      channel.addEventListener('message', notify);
    }
    return channel;
  }

  return {
    publish() {
      const opened = open();
      // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a channel has none
      const post = () => opened.postMessage(undefined);
      // A page doesn't hear its own messages.
      runCleanups([post, notify], 'Application SDK legacy publish failed');
    },
    subscribe(listener) {
      open();
      // The wrapper gives each call an identity, so a function subscribed twice is heard twice and
      // ended one at a time.
      const subscription = { listener };
      subscriptions.add(subscription);
      return () => void subscriptions.delete(subscription);
    },
    dispose() {
      isDisposed = true;
      subscriptions.clear();
      channel?.close();
    },
  };
}
