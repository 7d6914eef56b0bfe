/*
 * Translates what happens on a connection or in a call into commands on the entries of the
 * notificator, and in a few places on the media devices or a store. Each factory returns an object
 * in the shape of a port, and nothing is shown until one of its handlers is called. The factories
 * keep no state of their own. Where messages could contradict each other, as with licences, the
 * older group is hidden before the new entry is shown.
 */
import type { AbortableRequest } from '@pelora/async';
import { hasCertificateOutOfDateError } from '@pelora/auth-service';
import type { Notificator } from '@pelora/notifications';
import { messagesDescriptors } from '@pelora/translations';

import type { ConnectionSettings } from '../../connection-profiles';
import type { MediaDevices } from '../../media-devices';
import { catchNotificationCommandFailure as fire, fireNotificationCommand } from '../../shared';
import type { UserProfile } from '../../user-profile';
import type {
  CallPreparationPort,
  ConnectionEffects,
  ConnectionErrorsPort,
  ConnectionReactionPorts,
  FetchInfoEffectsPort,
  MediaNotificationsPort,
  ServerTrustPort,
} from '../ports';

// Which event of a connection the user sees, and as which entry of the catalogue.

export function createConnectionErrorNotifications({ connection, call }: Notificator): ConnectionErrorsPort {
  return {
    onWrongUserOrPassword: () => fire(connection.errors.wrongUserOrPassword.show()),
    onBadMediaError: (values) => fire(call.errors.badMediaError.show(values)),
    onNotFoundError: (values) => fire(call.errors.notFoundError.show(values)),
    onWsConnectionFailed: (values) => fire(connection.errors.wsConnectionFailed.show(values)),
    onConnectServerFailedByLink: (values) => fire(connection.errors.connectServerFailedByLink.show(values)),
    onConnectServerFailed: (values) => fire(connection.errors.connectServerFailed.show(values)),
  };
}

export function createEffectNotifications(
  { connection: { errors }, others: { notifications } }: Notificator,
  { executableActions: media }: MediaDevices,
): Omit<ConnectionEffects, 'onRemoteStreamsChanged'> {
  return {
    onAutoConnectEvent(name) {
      // A new attempt or a success makes earlier connection errors out of date. Any name without a
      // branch of its own ends in the last one, so a newly added event would be shown as a failed
      // registration.
      if (name === 'before-attempt' || name === 'success') fire(errors.hideAll());
      else if (name === 'stop-attempts-by-error') fire(errors.serverIsNotResponding.show());
      else fire(errors.failedToRegisterOnTheServer.show());
    },
    onLicenseChanged({ isAudioOnlyType, isAudioPlusContentType, isAudioPlusVideoType }) {
      // Hidden first, so that the old call type doesn't stay beside the new one. With none of the
      // three flags set, nothing takes its place.
      fire(notifications.hideAll());
      if (isAudioOnlyType) fire(notifications.audioOnlyCallType.show());
      else if (isAudioPlusContentType) fire(notifications.audioPlusPresentationCallType.show());
      else if (isAudioPlusVideoType) fire(notifications.audioAndVideoCallType.show());
      // Doesn't depend on the message chosen above: the audio-plus-video flag alone unblocks
      // video, and any other licence blocks it.
      (isAudioPlusVideoType ? media.unblockVideoByServer : media.blockVideoByServer).execute();
    },
    onMainStreamHealthChanged({ isProblem, localPorts }) {
      const entry = errors.serverIsNotRespondingContactToYourAdministratorAndCheckUdpPorts;
      // Showing and hiding use one entry, so the end of the problem removes the message its start
      // brought. The ports become one text: [5060, 5062] gives '5060, 5062'.
      fire(isProblem ? entry.show({ cause: localPorts.join(', ') }) : entry.hide());
    },
  };
}

export function createMediaNotifications(notificator: Notificator): MediaNotificationsPort {
  const { syncCamStateWithServer, syncMicStateWithServer } = notificator.uncontrolled;
  const { notifications } = notificator.stateOfDevicesOnTheServer;
  // Keyed by device, so the methods below serve both by lookup. A further device needs a row with
  // all three entries.
  const entries = {
    camera: {
      question: syncCamStateWithServer.confirmStartMainCamFromServer,
      started: notifications.mainCamStartedFromServer,
      stopped: notifications.mainCamStoppedFromServer,
    },
    microphone: {
      question: syncMicStateWithServer.confirmStartMicFromServer,
      started: notifications.micStartedFromServer,
      stopped: notifications.micStoppedFromServer,
    },
  };
  return {
    confirmEnable(device): AbortableRequest<unknown> {
      const { question } = entries[device];
      // The promise comes from fireNotificationCommand and not from `fire`, since it is handed to
      // the caller, who waits for the outcome of the question.
      return { promise: fireNotificationCommand(question.show()), abort: () => fire(question.hide()) };
    },
    showEnabled: (device) => fire(entries[device].started.show()),
    showDisabled: (device) => fire(entries[device].stopped.show()),
    showCameraPermissionDenied() {
      fire(notificator.others.errors.hideAll());
      fire(notificator.others.errors.unmuteVideoNotAvailable.show());
    },
    hideCallConfirmations: () => fire(notificator.confirms.hideAll()),
    hideMediaNotifications() {
      // The two sync groups are included because the open questions about starting a camera or
      // microphone live there.
      for (const group of [notifications, syncCamStateWithServer, syncMicStateWithServer]) fire(group.hideAll());
    },
  };
}

/**
 * The four flags switch whole ports on. An omitted flag counts as false, so a connection gets such
 * a reaction only if it asks for it.
 */
export type ConnectionReactionInputs = Pick<ConnectionReactionPorts, 'autoConnect' | 'callLifecycle'> & {
  shouldProcessRoleChange?: boolean;
  shouldNotifyCallTermination?: boolean;
  shouldNotifyUnstableConnection?: boolean;
  shouldHideErrorsWhenConnected?: boolean;
  account?: {
    connectionSettingsStore: Pick<ConnectionSettings, 'currentConnectionProfile'>;
    hasRefusedLogin: () => Promise<boolean>;
    onAccountDeletedFromServer?: () => void;
  };
};

export function createConnectionReactionPorts(
  { connection, call, participants }: Notificator,
  { executableActions: media }: MediaDevices,
  { autoConnect, callLifecycle, account, ...flags }: ConnectionReactionInputs,
): ConnectionReactionPorts {
  // Shared by `connectedErrors` and `account`, so an account can hide the errors even when
  // shouldHideErrorsWhenConnected is off.
  const hideConnectionErrors = () => fire(connection.errors.hideAll());
  const role: ConnectionReactionPorts['role'] = {
    onPromotedToParticipant: () => fire(participants.success.youHaveBeenPromotedToParticipant.show()),
    muteAudioFromUser: () => media.muteAudioFromUser.execute(),
    muteVideoFromUser: () => media.muteVideoFromUser.execute(),
  };
  const callTermination: ConnectionReactionPorts['callTermination'] = {
    showNoAnswer: () => fire(call.errors.noAnswer.show()),
    showCallEndedFromServer: () => fire(call.errors.callIsEndedFromTheServerSide.show()),
    showDisconnectCause: (cause) => fire(call.errors.disconnectCause.show(cause)),
    showRemotePartyUnavailable: () => fire(call.errors.disconnectCause.show({ key: 'P2P_REMOTE_UNAVAILABLE' })),
    // No error of the connection: those are hidden as soon as it is back.
    showCallLost: () => fire(call.errors.disconnectCause.show({ key: 'CALL_LOST' })),
  };
  const unstableConnection = {
    show: () => fire(connection.errors.unstableConnection.show()),
    hide: () => fire(connection.errors.unstableConnection.hide()),
  };
  // Spreading false or undefined adds no key, so a port whose flag is off is absent. The `account`
  // key is there in any case, with undefined when no account was given.
  return {
    autoConnect,
    callLifecycle,
    ...(flags.shouldProcessRoleChange && { role }),
    ...(flags.shouldNotifyCallTermination && { callTermination }),
    ...(flags.shouldNotifyUnstableConnection && { unstableConnection }),
    ...(flags.shouldHideErrorsWhenConnected && { connectedErrors: { hideConnectionErrors } }),
    account: account && {
      hideConnectionErrors,
      hasRefusedLogin: account.hasRefusedLogin,
      showCredentialsChangedFromServer: () => fire(connection.notifications.credentialsChangedFromServer.show()),
      showAccountDeletedFromServer: () => fire(connection.errors.accountDeletedFromServer.show()),
      // The profile is looked up at the time of the call, not when the port is built. With no
      // current profile nothing is reset.
      resetEnteredPassword: () => account.connectionSettingsStore.currentConnectionProfile?.resetEnteredPassword(),
      onAccountDeletedFromServer: account.onAccountDeletedFromServer,
    },
  };
}

/**
 * The two handlers left out are supplied by the adapter below, and the predicate stays out of the
 * finished port.
 */
export type CallPreparationInputs = Omit<CallPreparationPort, 'onCallStart' | 'onPreparationError'> & {
  hasAuthorizationError: (error: unknown) => boolean;
};

export function createCallPreparationAdapter(
  { connection: { errors } }: Notificator,
  { hasAuthorizationError, ...preparation }: CallPreparationInputs,
): CallPreparationPort {
  return {
    ...preparation,
    onCallStart: () => fire(errors.authorizationError.hide()),
    onPreparationError(error) {
      // Other failures get no message from here.
      if (hasAuthorizationError(error)) fire(errors.authorizationError.show());
    },
  };
}

export function createServerTrustNotifications(
  { call }: Notificator,
  trust: Pick<ServerTrustPort, 'confirmServer'>,
): ServerTrustPort {
  return {
    ...trust,
    // The entry doesn't get the raw reason, just the answer to whether the certificate is out of
    // date.
    showUnconfirmedServerError: (reason) =>
      fire(call.errors.unconfirmedServerCertificate.show({ isOutOfDate: hasCertificateOutOfDateError(reason) })),
  };
}

export function createFetchInfoEffects(
  { connection: { errors } }: Notificator,
  profileStore: UserProfile,
): FetchInfoEffectsPort {
  return {
    onSessionId: (sessionId) => profileStore.executableActions.setSessionId.execute(sessionId),
    onWrongServerDateTime: () => fire(errors.wrongServerDateTime.show()),
    // Shares its entry with other failed connections to the server, so hiding the connection
    // errors removes it as well.
    onForbidden: ({ code }) =>
      fire(errors.connectServerFailed.show({ code, message: messagesDescriptors.requestForbidden })),
  };
}
