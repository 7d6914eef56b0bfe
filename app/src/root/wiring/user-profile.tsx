/*
 * Builds the user profile store and later gives its core API what it needs from the rest of the
 * application. The work is split in two: `createUserProfile` makes both objects and hands them out
 * as parts, and `configureModerationClient` passes the connection getters, toasts and navigation
 * to that same `ProfileCoreApi` instance. The instance is shared through the `profileCoreApi`
 * part, so creation has to come first.
 */
import { routes } from '../../navigation';
import { createUserProfileModule, ProfileCoreApi, ProfileServerApi, type UserProfile } from '../../user-profile';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    /** The user connection attaches itself here. Until then the profile loads nothing. */
    profileCoreApi: ProfileCoreApi;
    profileStore: UserProfile;
  }
}

export function createUserProfile({
  constructOwned,
  settingsServerApi,
  serverApiInstance,
}: Needs<'constructOwned' | 'settingsServerApi' | 'serverApiInstance'>): Needs<'profileCoreApi' | 'profileStore'> {
  const coreApi = new ProfileCoreApi();
  // This one object also serves as `invitationServer` below, so profile and invitation requests go
  // through the same pair of server clients.
  const serverApi = new ProfileServerApi({ regular: settingsServerApi, source: serverApiInstance });
  return {
    profileCoreApi: coreApi,
    profileStore: constructOwned(() => createUserProfileModule({ serverApi, coreApi, invitationServer: serverApi })),
  };
}

export function configureModerationClient(
  parts: Needs<
    | 'effect'
    | 'profileCoreApi'
    | 'hasAvailableRegularAuth'
    | 'getRegularTokenId'
    | 'configuration'
    | 'userConnectionStateStore'
    | 'getActiveStreamNumber'
    | 'notificator'
    | 'signalizatorCancelSubscriptionChangeModeratorPermissions'
    | 'navigationStore'
    | 'shellApi'
  >,
): void {
  const { notificator, navigationStore, shellApi } = parts;
  const userConnection = parts.userConnectionStateStore.state;
  const { participantsAvailable, participantsBlocked } = notificator.participants.notifications;
  // Whatever `configure` returns is passed back to `effect`, because the arrow function has no
  // braces.
  parts.effect(() =>
    parts.profileCoreApi.configure({
      hasAvailableAuth: parts.hasAvailableRegularAuth,
      getAuthorizationKey: parts.getRegularTokenId,
      retryInterval: parts.configuration.INTERVAL_PING_SERVER_REQUEST,
      getRoom: userConnection.getRoom,
      getStreamNumber: parts.getActiveStreamNumber,
      // As long as there is no connection configuration, the user counts as not registered.
      getIsRegistered: () => userConnection.getConnectionSnapshot().context.connectionConfiguration?.register ?? false,
      hideGroupCallErrors: () => {
        void notificator.groupCall.errors.hideAll();
        void notificator.groupCall.notifications.hideAll();
      },
      moderationNotifications: {
        // `void` drops what `show` returns, so the caller does not wait for the toast.
        added: () => void participantsAvailable.show(),
        removed: () => void participantsBlocked.show(),
        cancelSignal: parts.signalizatorCancelSubscriptionChangeModeratorPermissions,
        fireImmediately: false,
      },
      navigation: { getRouteById: navigationStore.getRouteById, activateRoute: navigationStore.activateRoute, routes },
      openExternalUrl: (url) => shellApi.sendOpenExternalUrl(url),
      loadError: notificator.conferences.errors.failedToLoadData,
    }),
  );
}
