/*
 * Chains the steps that build the application in one fixed order and returns the parts gathered at
 * the end. The chain starts from the caller's inputs; a step takes parts that already exist and
 * either adds new ones or only has an effect. The order is therefore a list of dependencies, and a
 * step has to stand below those whose parts it uses. Nothing here is awaited, so a step whose work
 * finishes later must hand out something that can be used in the meantime.
 */
import type { Needs } from './parts';
import { createDialerData } from './wiring/call-history';
import { createCoordinator, shutDownCoordinator, startCoordinator } from './wiring/call-media';
import {
  createApplicationReactions,
  createCallCommands,
  createCallEntryPoints,
  createCallKind,
  createContentedStreamSubscriber,
  createMediaPlatforms,
  createStreamShortcuts,
  createUserShortcuts,
  subscribeDeepLinks,
} from './wiring/calls';
import { createChatServices, createQuillo } from './wiring/chat';
import {
  createAccountName,
  createConnectionFactory,
  createSessionConnection,
  createUserConnection,
  shutDownSessionConnection,
  shutDownUserConnection,
} from './wiring/connection';
import {
  createAuthorization,
  createCertificateTrust,
  createConnectionSettings,
  createServerApis,
  endAuthorizationAtShutdown,
  stopAuthorizingAtShutdown,
  tellOfLostConnection,
  watchServerCertificate,
} from './wiring/connection-profiles';
import { createContactServices, createPresence, pauseContactsAtShutdown } from './wiring/contacts';
import { createDialedSettings } from './wiring/dialing';
import { fetchInitialSetup, switchToWorkspaceWhenProvisioned } from './wiring/first-run';
import {
  createConferenceHooks,
  createSessionConferenceStore,
  createTemporaryConferenceRequester,
  createUserConferenceStore,
} from './wiring/live-conference';
import { createLinkShortcuts } from './wiring/invitations';
import { createCaptureRequesters, createHardwareNotification, createMediaDevicesStore } from './wiring/media-devices';
import { createParticipantsActionSets, createParticipantsStores } from './wiring/participants';
import { createRoomChannels } from './wiring/reactions';
import { createServerFeatures } from './wiring/server-features';
import { createSharingManager, endSharingAtShutdown } from './wiring/sharing';
import { createCallStatistics } from './wiring/statistics';
import { createStreamSettingsRequester, createStreamsStore } from './wiring/streams';
import { configureModerationClient, createUserProfile } from './wiring/user-profile';
import { reportOfflineAtShutdown, reportUserStatus } from './wiring/user-status';
import { startRootReactions } from './reactions';
import { createScreens } from './screens';
import { startWith } from './sequence';
import {
  connectAppState,
  createOwnership,
  createRemoteMediaStore,
  createShutdownHooks,
  holdUnload,
  logUncaughtErrors,
  mountRootView,
  takeApplication,
  takeAppSettings,
  takeLocale,
  takeNotifications,
  takeNotificator,
  takeStorage,
} from './wiring/application';
import { createNavigation } from './wiring/navigation';
import {
  assembleStoreMap,
  createAuthorizationAccessors,
  createAuthorizationGates,
  createAuthorizationReference,
  createCallStateAccessors,
  createConnectionReferences,
  createCoordinatorReference,
  createRequestWaiters,
  createViewGuards,
} from './wiring/shared';
import { saveWhiteboardsAtShutdown } from './wiring/whiteboard';

/**
 * The parts that the caller has to supply before the first step runs. They are picked from `Parts`
 * like any other, so a step asks for them in the same way as for a part made further up:
 * `createCallSwitch`, for instance, names `shellApi` in its own `Needs`. A new input has to be
 * declared in `Parts` as well as named here.
 */
export type RootInputs = Needs<'page' | 'shellApi' | 'container' | 'hideInitialLoader' | 'startAnew'>;
/**
 * Inferred from the end of the chain, so it follows the steps without being edited. Code that uses
 * a part which the chain no longer yields stops compiling.
 */
export type Root = ReturnType<typeof composeRoot>;

/**
 * Makes every store and service that lives as long as the page, in one go. At the end the shutdown hooks run from top to
 * bottom, the storage is flushed, and then all is destroyed from bottom to top. Nothing is drawn before `show` is called.
 */
export function composeRoot(inputs: RootInputs) {
  // Moving a step can change startup and shutdown alike. A hook added by `reportOfflineAtShutdown`
  // runs before those of the two connection steps below it, and these before the hooks for
  // sharing, the coordinator and the authorization. Destruction goes the other way, so a part ends
  // before the parts it was built from. The reference steps stand above the steps that make the
  // authorization, the connections and the coordinator; a step in between may keep a `Reference`,
  // but `require` throws until its value is set. `startCoordinator` comes after the shutdown
  // steps, so their hooks are in place by then.
  return (
    startWith(inputs)
      // The kernel
      .step(holdUnload)
      .step(takeApplication)
      .step(createOwnership)
      .step(createShutdownHooks)
      .step(takeStorage)
      .step(takeNotificator)
      .step(takeLocale)

      // Who the user is, and where
      .step(createConnectionSettings)
      .step(createServerApis)
      .step(createAuthorizationReference)
      .step(createCertificateTrust)
      .step(createConnectionReferences)
      .step(createAuthorizationAccessors)

      // What a connection will need
      .step(createRequestWaiters)
      .step(createSessionConferenceStore)
      .step(createDialedSettings)
      .step(createNavigation)
      .step(createRemoteMediaStore)
      .step(createContentedStreamSubscriber)
      .step(createCallStatistics)
      .step(createStreamsStore)
      .step(takeAppSettings)
      .step(fetchInitialSetup)
      .step(createCoordinatorReference)
      .step(createCaptureRequesters)
      .step(createMediaDevicesStore)
      .step(createUserProfile)
      .step(createDialerData)
      .step(createAccountName)
      .step(createCallStateAccessors)
      .step(createCallKind)
      .step(createCallCommands)
      .step(createCallEntryPoints)

      // The two connections, and what drives them
      .step(createParticipantsStores)
      .step(createConferenceHooks)
      .step(createMediaPlatforms)
      .step(createApplicationReactions)
      .step(createConnectionFactory)
      .step(createSessionConnection)
      .step(createUserConferenceStore)
      .step(createUserConnection)
      .step(createAuthorization)
      .step(stopAuthorizingAtShutdown)
      .step(watchServerCertificate)
      .step(tellOfLostConnection)
      .step(createCoordinator)
      .step(createUserShortcuts)
      .step(createStreamShortcuts)
      .step(createLinkShortcuts)
      .step(createTemporaryConferenceRequester)
      .step(createAuthorizationGates)
      .step(createViewGuards)

      // What happens in a call
      .step(createSharingManager)
      .step(createServerFeatures)
      .step(createPresence)
      .step(createContactServices)
      .step(createParticipantsActionSets)
      .step(createStreamSettingsRequester)
      .step(createChatServices)
      .step(createRoomChannels)
      .step(createHardwareNotification)
      .step(takeNotifications)
      .step(assembleStoreMap)

      // From here on things move
      .step(startRootReactions)
      .step(pauseContactsAtShutdown)
      .step(subscribeDeepLinks)
      .step(reportUserStatus)
      .step(saveWhiteboardsAtShutdown)
      .step(reportOfflineAtShutdown)
      .step(shutDownSessionConnection)
      .step(shutDownUserConnection)
      .step(endSharingAtShutdown)
      .step(shutDownCoordinator)
      .step(endAuthorizationAtShutdown)
      .step(switchToWorkspaceWhenProvisioned)
      .step(startCoordinator)
      .step(createQuillo)

      // The view
      .step(createScreens)
      .step(logUncaughtErrors)
      .step(connectAppState)
      .step(configureModerationClient)
      .step(mountRootView).parts
  );
}
