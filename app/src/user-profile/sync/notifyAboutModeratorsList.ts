/*
 * Listens for changes of the moderators list in one conference at a time, and swaps the listeners
 * whenever the current conference changes.
 */
import { reaction } from 'mobx';

import { ReactionDisposers } from '@pelora/framework';

import type { ModerationNotifications, ModeratorsListEvent, ProfileConnection } from '../contracts';
import type { ProfileCoreApi } from '../ProfileCoreApi';

/** Tells the user of moderator rights given or taken in the conference of the call, or of the watched stream. */
export function notifyAboutModeratorsList(
  coreApi: ProfileCoreApi,
  connection: ProfileConnection,
  notifications: ModerationNotifications,
): () => void {
  const listeners = new ReactionDisposers();
  const listenTo = (conference: string | undefined) => {
    listeners.unsubscribe();
    if (!conference) return;
    const tell = (name: ModeratorsListEvent, notify: () => void) =>
      listeners.addDisposer(
        connection.on(name, (event) => {
          if (event.conference === conference) notify();
        }),
      );
    tell('api:participant:added-to-list-moderators', () => notifications.added());
    tell('api:participant:removed-from-list-moderators', () => notifications.removed());
    // A cancellation silences this conference alone. The reaction below lives on, so the next
    // conference is listened to again.
    listeners.addDisposer(notifications.cancelSignal.onOfferRequest(() => listeners.unsubscribe()));
  };
  // An empty room falls through to the stream number. Unless `fireImmediately` is set, the
  // conference that is current at the start isn't listened to until it changes.
  const stopWatching = reaction(() => coreApi.getRoom() || coreApi.getStreamNumber(), listenTo, {
    fireImmediately: notifications.fireImmediately,
  });
  return () => {
    stopWatching();
    listeners.unsubscribe();
  };
}
