/*
 * Builds the tree behind the paths that callers use, such as
 * `notificator.call.errors.noAnswer.show(...)`: branches hold groups, and groups hold entries. An
 * entry is mostly data, plus small functions that wait for the parameters given to `show`. Of
 * these, `chooseMessage` may replace the default text, `values` picks what the text needs, and
 * `onClick` hands over the caller's callback. The parameter types of those functions also decide
 * what `show` accepts, so a changed signature here shows up at the callers. The constants before
 * the tree are options that several entries share.
 */
import { confirmation, promptConfirmation, warningConfirmation, yesOnlyConfirmation } from './confirmations';
import { error, info, prompt, promptWithId, success, switchOnly, type MessageId } from './entries';
import { confirmationsGroup, group, uncontrolledGroup, windowsGroup } from './groups';

/** What is known of a failure. Any of it may be missing or something else than text. */
type Failure = { cause?: unknown; message?: unknown; code?: unknown; link?: unknown };
/**
 * Picks the four fields by name instead of spreading the failure, because `message` of an `Error`
 * isn't enumerable and a spread would lose it. The values stay raw here and become text later: an
 * error 'No route' with the cause `new Error('Timeout')` and the code `{ status: 503 }` ends up as
 * 'No route', 'Timeout' and '{"status":503}'.
 */
const failure = { values: ({ cause, message, code, link }: Failure) => ({ cause, message, code, link }) };

/**
 * Shared by the entries that tell why a call ended. It has no `onClick`, so these entries take no
 * callback for a click on the desktop message. `error` is the flag that goes along with the
 * desktop message.
 */
const callSystem = { logger: 'resolveCallErrorsNotificator', error: true };
/**
 * Used by both chat entries, which are created with `shown: false`: they are listed in the state
 * without becoming a toast, so the desktop message is what carries them to the user.
 */
const chatSystem = {
  logger: 'resolveChatNotifications',
  error: false,
  // Returns the caller's function and doesn't call it. Calling it here would run the callback as
  // soon as it is looked up, not when the user clicks. The same holds for the other `onClick`
  // options in the catalogue.
  onClick: ({ onClickYes }: { onClickYes: () => void }) => onClickYes,
};

/** Changes that are lost, since their account or this computer's own list has been left. */
type UnsavedContacts = { unsaved: 'account' | 'local'; account?: string };
/**
 * The keys are exactly the values of `unsaved`, so the lookup in `contactsError` can't miss. A
 * further value in `UnsavedContacts` needs a text here, or that lookup stops compiling. `as const`
 * keeps the texts as literals, which a message id has to be; plain `string` would be too wide.
 */
const unsavedContactsMessages = { account: 'accountContactsNotSaved', local: 'localContactsNotSaved' } as const;

/**
 * `fps` is text already, so rounding is up to the caller: '7' is shown as '7'. Both fields are
 * required, as the button would have nothing to run without `onClickYes`.
 */
type LowFrameRate = { fps: string; onClickYes: () => void };
/**
 * One set of options for both low frame rate prompts, which differ in category and text alone.
 * `isHiding` makes the prompt disappear once its button is pressed; the raised hand prompt lacks
 * it and stays. `as const` keeps 'yes' a literal for the message id of the button. There is no
 * `onClick` under `system`, so the callback belongs to the button only.
 */
const lowFrameRate = {
  singleton: true,
  // Leaves `onClickYes` out, since the values are meant for the text and a function has no place
  // in it.
  values: ({ fps }: LowFrameRate) => ({ fps }),
  button: { text: 'yes', onClick: ({ onClickYes }: LowFrameRate) => onClickYes, isHiding: true },
  system: { logger: 'resolveDevicesNotificator', error: false },
} as const;

/**
 * Shared by the four device messages, two for audio and two for video, so a change here reaches
 * all of them.
 */
const deviceLabel = {
  // Tells two cases apart. `show()` means that there is no device and gives no values at all,
  // while `show({})` means a device without a label and gives the default label. `show({
  // deviceLabel: 'Front' })` gives 'Front'. The `void` in the type is what allows the call without
  // arguments, and `??` replaces just null and undefined.
  values: (device: { deviceLabel?: string } | void) => (device ? { deviceLabel: device.deviceLabel ?? '' } : undefined),
};
/**
 * `fingerprint256` is expected as pairs of hex digits with a separator between them, three
 * characters for a byte. The line break in `toCertificateValues` counts on that.
 */
type ServerCertificate = { serverUrl: string; fingerprint256: string };
/**
 * Shared by both certificate questions, so a fingerprint looks the same in each. Sixteen bytes
 * written as 'AB:' take 16 × 3 = 48 characters, and `$&` puts these back before the line break. A
 * fingerprint of 32 bytes has 32 × 3 − 1 = 95 characters, which leaves 47 for the second line. A
 * text shorter than 48 characters doesn't match and passes unchanged.
 */
const toCertificateValues = ({ serverUrl, fingerprint256 }: ServerCertificate) => ({
  serverUrl,
  // In two lines of 16 bytes, which are easier to compare.
  fingerprint256: fingerprint256.replace(/^.{48}/, '$&\n'),
});
/**
 * These entries take the question itself, not an object: `show('Lunch?')` gives `{ pollQuestion:
 * 'Lunch?' }`. The wrapping is needed because a text finds its values by name.
 */
const pollQuestion = { values: (question: string) => ({ pollQuestion: question }) };
/**
 * Shared by the three HLS entries, whose texts may use a description beside the cause and the
 * message.
 */
const playback = {
  // Takes over neither `code` nor `link`, although `Failure` allows both. To use one of them in a
  // text, add it here as well.
  values: ({ description, cause, message }: Failure & { description?: string }) => ({ description, cause, message }),
};

/**
 * A `Map` and not a plain object, because the keys come from outside: a key such as 'constructor'
 * would find an inherited member on an object, but finds nothing here. `undefined` is part of the
 * key type so that a cause without a key can be looked up directly. A key that isn't listed gives
 * undefined, and the default text of `disconnectCause` is used.
 */
const disconnectMessages = new Map<string | undefined, MessageId>([
  ['INSUFFICIENT_LICENSES', 'insufficientLicenses'],
  ['P2P_NO_ANSWER', 'theRemotePartyDidNotAnswer'],
  ['ROOM_CONNECTION_LIMIT', 'theRoomConnectionLimitHasBeenReached'],
  ['DISCONNECTED_BY_MODERATOR', 'youWereDisconnectedByTheModerator'],
  ['CONFERENCE_FINISHED', 'theConferenceHasEnded'],
  ['P2P_REMOTE_UNAVAILABLE', 'theRemotePartyIsUnavailable'],
  ['MODERATOR_LEFT', 'theModeratorHasLeftTheConference'],
  ['ANONYMOUS_CONNECTION_FORBIDDEN', 'anonymousConnectionsAreNotAllowed'],
  ['MODERATOR_REQUIRED', 'joiningWithoutAModeratorIsNotAllowed'],
  // The one that no server names.
  ['CALL_LOST', 'theCallWasLost'],
]);

/**
 * Every message that a user can see: the name that callers use, the category that its switch is stored under, and the text.
 * The three are never derived from one another: categories outlive the names, and several entries share a text. Settings
 * list the groups and categories in this order.
 */
export const CATALOGUE = {
  displayWordRequestAlert: {
    notifications: group('GROUP_NOTIFICATIONS_DISPLAY_WORD_REQUEST_ALERT', {
      userRaisedHisHand: promptWithId<{ userName: string; onClick: () => void }>(
        'USER_RAISED_HIS_HAND',
        'userRaisedHisHand',
        {
          icon: 'front_hand',
          // The text gets the name alone; `onClick` is left to the button and to the desktop
          // message.
          values: ({ userName }) => ({ userName }),
          button: { text: 'goToList', onClick: ({ onClick }) => onClick },
          system: {
            logger: 'resolveNotificationsDisplayWordRequestAlert',
            error: false,
            // The same callback as that of the button, so a click on the desktop message leads to
            // the same place as 'goToList'.
            onClick: ({ onClick }) => onClick,
          },
        },
      ),
    }),
  },
  others: {
    errors: group('GROUP_ERRORS_OTHERS', {
      incorrectAudioChannelsConfiguration: error(
        'INCORRECT_AUDIO_CHANNELS_CONFIGURATION',
        'incorrectAudioChannelsConfiguration',
      ),
      errorSizeRestrictions: error<{ size: string }>('ERROR_SIZE_RESTRICTIONS', 'errorSizeRestrictions', {
        // The size is text and passes unchanged, so its unit and rounding are settled by the
        // caller.
        values: ({ size }) => ({ size }),
      }),
      unmuteVideoNotAvailable: error('UNMUTE_VIDEO_NOT_AVAILABLE', 'unmuteVideoNotAvailable'),
      insufficientStorageSpace: error('INSUFFICIENT_STORAGE_SPACE', 'insufficientStorageSpace'),
      protocolNotHTTPS: error<{ link: string }>('PROTOCOL_NOT_HTTPS', 'protocolNotHTTPS', {
        values: ({ link }) => ({ link }),
      }),
      fileNotSupported: error<{ type: string }>('FILE_NOT_SUPPORTED', 'fileNotSupported', {
        // `type` is what the caller says about the file and has nothing to do with the type of the
        // notification, which `error` sets.
        values: ({ type }) => ({ type }),
      }),
      secondTabWarning: error('SECOND_TAB_WARNING', 'secondTabWarning'),
      failedToCreateFile: error('FAILED_TO_CREATE_FILE', 'failedToCreateFile'),
    }),
    notifications: group('GROUP_NOTIFICATIONS_OTHERS', {
      audioAndVideoCallType: info('AUDIO_AND_VIDEO_CALL_TYPE', 'audioAndVideoCallType'),
      audioOnlyCallType: info('AUDIO_ONLY_CALL_TYPE', 'audioOnlyCallType'),
      audioPlusPresentationCallType: info('AUDIO_PLUS_PRESENTATION_CALL_TYPE', 'audioPlusPresentationCallType'),
    }),
  },
  call: {
    errors: group('GROUP_ERRORS_CALL', {
      callIsNotAvailable: error('CALL_IS_NOT_AVAILABLE', 'callIsNotAvailable'),
      mediaStreamInitiationIsNotFinished: error(
        'MEDIA_STREAM_INITIATION_IS_NOT_FINISHED',
        'mediaStreamInitiationIsNotFinished',
      ),
      youHaveActiveCall: error('YOU_HAVE_ACTIVE_CALL', 'youHaveActiveCall'),
      noAnswer: error('NO_ANSWER', 'noAnswer', { system: callSystem }),
      callIsEndedFromTheServerSide: error('CALL_IS_ENDED_FROM_THE_SERVER_SIDE', 'callIsEndedFromTheServerSide', {
        system: callSystem,
      }),
      badMediaError: error('BAD_MEDIA_ERROR', 'badMediaError', failure),
      notFoundError: error('NOT_FOUND_ERROR', 'notFoundError', failure),
      interpreterMustBeAParticipantOfTheConference: error(
        'INTERPRETER_MUST_BE_A_PARTICIPANT_OF_THE_CONFERENCE',
        'interpreterMustBeAParticipantOfTheConference',
      ),
      unconfirmedServerCertificate: error<{ isOutOfDate: boolean } | void>(
        'UNCONFIRMED_SERVER_CERTIFICATE',
        'unconfirmedServerCertificate',
        { chooseMessage: (given) => (given?.isOutOfDate ? 'serverCertificateOutOfDate' : undefined) },
      ),
      disconnectCause: error<{ key?: string }>('DISCONNECT_CAUSE', 'callIsEndedFromTheServerSide', {
        // 'MODERATOR_LEFT' gives 'theModeratorHasLeftTheConference'. An unknown or absent key
        // gives undefined, which keeps 'callIsEndedFromTheServerSide', so the user is told
        // something in either case. The category stays 'DISCONNECT_CAUSE' whatever the text, so
        // one switch covers all causes.
        chooseMessage: ({ key }) => disconnectMessages.get(key),
        system: callSystem,
      }),
    }),
  },
  chat: {
    errors: group('GROUP_ERRORS_CHAT', {
      failedToEnableChat: error('FAILED_TO_ENABLE_CHAT', 'failedToEnableChat'),
      failedToDisableChat: error('FAILED_TO_DISABLE_CHAT', 'failedToDisableChat'),
      failedToClearChat: error('FAILED_TO_CLEAR_CHAT', 'failedToClearChat'),
    }),
    notifications: group('GROUP_NOTIFICATIONS_CHAT', {
      newMessageFromUser: info<{ userName: string; onClickYes: () => void }>(
        'NEW_MESSAGE_FROM_USER',
        'newMessageFrom',
        {
          shown: false,
          // The sender's name goes into the text, while `onClickYes` is read by `chatSystem`
          // alone.
          values: ({ userName }) => ({ userName }),
          system: chatSystem,
        },
      ),
      newMessages: info<{ messageCount: number; onClickYes: () => void }>('NEW_MESSAGES', 'youHaveNewMessages', {
        shown: false,
        // The count becomes text before it is stored: 3 gives '3'.
        values: ({ messageCount }) => ({ messageCount: String(messageCount) }),
        system: chatSystem,
      }),
    }),
  },
  pollings: {
    errors: group('GROUP_ERRORS_POLLINGS', {
      failedToVoteInPoll: error('FAILED_TO_VOTE_IN_POLL', 'failedToVoteInPoll', pollQuestion),
      failedToCreatePoll: error<string>('FAILED_TO_CREATE_POLL', 'failedToCreatePoll'),
      failedToStartPoll: error('FAILED_TO_START_POLL', 'failedToStartPoll', pollQuestion),
      failedToStopPoll: error('FAILED_TO_STOP_POLL', 'failedToStopPoll', pollQuestion),
    }),
  },
  contacts: {
    errors: group('GROUP_ERRORS_CONTACTS', {
      contactsImportFileError: error('CONTACTS_IMPORT_FILE_ERROR', 'contactsImportFileError'),
      contactsError: error<Failure | UnsavedContacts>('CONTACTS_ERROR', 'contactsError', {
        // The presence of `unsaved` decides which of the two shapes was given. `{ unsaved: 'local'
        // }` gives 'localContactsNotSaved', and a plain failure gives undefined and so keeps
        // 'contactsError'. `in` needs an object on its right, so this entry can't be shown without
        // parameters.
        chooseMessage: (given) => ('unsaved' in given ? unsavedContactsMessages[given.unsaved] : undefined),
        // Has to make the same distinction as `chooseMessage`, since each text expects its own
        // values. `account` may be undefined, as the local list has none. For a failure, a cause
        // that isn't text is dropped, but the message passes as it is: it may be an object such as
        // `{ id: 'serverUnavailable' }`, which is later turned into `messageTextId`. Filtering it
        // like the cause would lose that reason.
        values: (given) =>
          'unsaved' in given
            ? { account: given.account }
            : { cause: textOrNothing(given.cause), message: given.message },
      }),
    }),
  },
  micIsMuted: {
    notifications: group('GROUP_NOTIFICATIONS_MIC_IS_MUTED', {
      yourMicIsMuted: info('YOUR_MIC_IS_MUTED', 'yourMicIsMuted', { singleton: true }),
    }),
  },
  micIsMutedPresentation: {
    errors: group('GROUP_ERRORS_MIC_MUTED_PRESENTATION', {
      presentationSoundIsMutedDueToMicrophoneTurnedOffFromServer: error(
        'PRESENTATION_SOUND_IS_MUTED_DUE_TO_MICROPHONE_TURNED_OFF_FROM_SERVER',
        'presentationSoundIsMutedDueToMicrophoneTurnedOffFromServer',
        { singleton: true, system: { logger: 'resolveMicIsMutedPresentationErrorsNotificator', error: false } },
      ),
    }),
  },
  player: {
    errors: group('GROUP_ERRORS_PLAYER', {
      hlsUnknownError: error('HLS_UNKNOWN_ERROR', 'hlsUnknownError', playback),
      hlsNetworkError: error('HLS_NETWORK_ERROR', 'hlsNetworkError', playback),
      hlsMediaError: error('HLS_MEDIA_ERROR', 'hlsMediaError', playback),
    }),
  },
  connection: {
    errors: group('GROUP_ERRORS_CONNECTION', {
      wrongUserOrPassword: error('WRONG_USER_OR_PASSWORD', 'wrongUserOrPassword'),
      accountDeletedFromServer: error('ACCOUNT_DELETED_FROM_SERVER', 'accountDeletedFromServer', {
        singleton: true,
        system: { logger: 'resolveConnectionNotifications', error: true },
      }),
      authorizationError: error('AUTHORIZATION_ERROR', 'authorizationError', { singleton: true }),
      failedToRegisterAuthService: error<{ errorMessage: unknown }>(
        'FAILED_TO_REGISTER_AUTH_SERVICE',
        'failedToRegisterAuthService',
        { singleton: true, values: ({ errorMessage }) => ({ errorMessage }) },
      ),
      serverIsNotResponding: error('SERVER_IS_NOT_RESPONDING', 'serverIsNotResponding'),
      failedToRegisterOnTheServer: error('FAILED_TO_REGISTER_ON_THE_SERVER', 'failedToRegisterOnTheServer'),
      wrongServerDateTime: error('WRONG_SERVER_DATE_TIME', 'wrongServerDateTime'),
      failedToFetch: error('FAILED_TO_FETCH', 'failedToFetch'),
      wsConnectionFailed: error('WS_CONNECTION_FAILED', 'wsConnectionFailed', failure),
      connectServerFailedByLink: error('CONNECT_SERVER_FAILED_BY_LINK', 'connectServerFailedByLink', failure),
      connectServerFailed: error('CONNECT_SERVER_FAILED', 'connectServerFailed', failure),
      serverIsNotRespondingContactToYourAdministratorAndCheckUdpPorts: error<{ cause: string }>(
        'SERVER_IS_NOT_RESPONDING_CONTACT_TO_YOUR_ADMINISTRATOR_AND_CHECK_UDP_PORTS',
        'serverIsNotRespondingContactToYourAdministratorAndCheckUdpPorts',
        { values: ({ cause }) => ({ cause }) },
      ),
      unstableConnection: error('UNSTABLE_CONNECTION', 'unstableConnection', { singleton: true }),
    }),
    notifications: group('GROUP_NOTIFICATIONS_CONNECTION', {
      connectionLost: info<{ onClick: () => void }>('CONNECTION_LOST', 'noConnectionToServer', {
        system: { logger: 'resolveConnectionNotifications', error: false, onClick: ({ onClick }) => onClick },
      }),
      serverCertificateChanged: prompt<{ onClick: () => void }>(
        'SERVER_CERTIFICATE_CHANGED',
        'serverCertificateChanged',
        {
          button: { text: 'connectionConfiguration', onClick: ({ onClick }) => onClick, isHiding: true },
          system: { logger: 'resolveConnectionNotifications', error: false, onClick: ({ onClick }) => onClick },
        },
      ),
      credentialsChangedFromServer: info('CREDENTIALS_CHANGED_FROM_SERVER', 'credentialsChangedFromServer', {
        singleton: true,
      }),
      failedToSaveServerCertificateTrust: info(
        'FAILED_TO_SAVE_SERVER_CERTIFICATE_TRUST',
        'failedToSaveServerCertificateTrust',
      ),
    }),
  },
  screenShare: {
    errors: group('GROUP_ERRORS_SCREEN_SHARE', {
      audioShareNotAvailable: error('AUDIO_SHARE_NOT_AVAILABLE', 'audioShareNotAvailable'),
      screenRecordingPermissionDeniedBySystem: error(
        'SCREEN_RECORDING_PERMISSION_DENIED_BY_SYSTEM',
        'screenRecordingPermissionDeniedBySystem',
      ),
      screenRecordingPermissionDenied: error('SCREEN_RECORDING_PERMISSION_DENIED', 'screenRecordingPermissionDenied'),
      shareNotAvailable: error('SHARE_NOT_AVAILABLE', 'shareNotAvailable'),
      stoppedPresentationFromServer: error('STOPPED_PRESENTATION_FROM_SERVER', 'stoppedPresentationFromServer'),
      shareScreenSourceNotAvailable: error('SHARE_SCREEN_SOURCE_NOT_AVAILABLE', 'shareScreenSourceNotAvailable'),
      demonstrationWasStoppedBecauseTheSelectedCameraIsDisabledOrUnavailable: error(
        'DEMONSTRATION_WAS_STOPPED_BECAUSE_THE_SELECTED_CAMERA_IS_DISABLED_OR_UNAVAILABLE',
        'demonstrationWasStoppedBecauseTheSelectedCameraIsDisabledOrUnavailable',
      ),
      presentationHasBeenStoppedDueToRoomChange: error(
        'PRESENTATION_HAS_BEEN_STOPPED_DUE_TO_ROOM_CHANGE',
        'presentationHasBeenStoppedDueToRoomChange',
      ),
    }),
  },
  devices: {
    errors: group('GROUP_ERRORS_DEVICES', {
      audioInputDevicesAreNotAvailable: error(
        'AUDIO_INPUT_DEVICES_ARE_NOT_AVAILABLE',
        'audioInputDevicesAreNotAvailable',
      ),
      noAvailableAudioInputSource: error('NO_AVAILABLE_AUDIO_INPUT_SOURCE', 'audioInputDevicesAreNotAvailable'),
      videoDevicesAreNotAvailable: error('VIDEO_DEVICES_ARE_NOT_AVAILABLE', 'videoDevicesAreNotAvailable'),
      noAvailableVideoSource: error('NO_AVAILABLE_VIDEO_SOURCE', 'noAvailableVideoSource'),
      notReadableErrorVideo: error('NOT_READABLE_ERROR_VIDEO', 'notReadableErrorVideo', { singleton: true }),
      /** `name` is the name of the error that ended the request. */
      requestedDeviceNotFound: error<{ name: string }>('REQUESTED_DEVICE_NOT_FOUND', 'requestedDeviceNotFound', {
        singleton: true,
        // Read by name, so a caller can pass the caught error itself: the name of an error is
        // usually inherited from its prototype, and a spread wouldn't copy it. An 'AbortError'
        // gives `{ name: 'AbortError' }`.
        values: ({ name }) => ({ name }),
      }),
      cameraOrMicrophoneError: error('CAMERA_OR_MICROPHONE_ERROR', 'cameraOrMicrophoneError'),
      notReadableErrorAudio: error('NOT_READABLE_ERROR_AUDIO', 'notReadableErrorAudio', { singleton: true }),
      permissionDeniedBySystem: error('PERMISSION_DENIED_BY_SYSTEM', 'permissionDeniedBySystem', { singleton: true }),
    }),
    notifications: group('GROUP_NOTIFICATIONS_DEVICES', {
      currentSelectedAudioInputSourceIs: info(
        'CURRENT_SELECTED_AUDIO_INPUT_SOURCE_IS',
        'currentSelectedAudioInputSourceIs',
        deviceLabel,
      ),
      selectedAudioInputSourceWasRemoved: info(
        'SELECTED_AUDIO_INPUT_SOURCE_WAS_REMOVED',
        'selectedAudioInputSourceWasRemoved',
        deviceLabel,
      ),
      currentSelectedVideoSourceIs: info(
        'CURRENT_SELECTED_VIDEO_SOURCE_IS',
        'currentSelectedVideoSourceIs',
        deviceLabel,
      ),
      selectedVideoSourceWasRemoved: info(
        'SELECTED_VIDEO_SOURCE_WAS_REMOVED',
        'selectedVideoSourceWasRemoved',
        deviceLabel,
      ),
    }),
  },
  groupCall: {
    errors: group('GROUP_ERRORS_GROUP_CALL', {
      groupCallIsNotAvailable: error('GROUP_CALL_IS_NOT_AVAILABLE', 'groupCallIsNotAvailable'),
      groupCallError: error<Failure>('GROUP_CALL_ERROR', 'groupCallError', {
        // Takes two of the four fields that `Failure` allows; a code or a link given here doesn't
        // reach the text.
        values: ({ cause, message }) => ({ cause, message }),
      }),
      wrongParticipantFormat: error<{ message: string }>('WRONG_PARTICIPANT_FORMAT', 'wrongParticipantFormat', {
        // Unlike `groupCallError`, this one requires a message, and it must be text.
        values: ({ message }) => ({ message }),
      }),
      unknownCallError: error('UNKNOWN_CALL_ERROR', 'unknownCallError'),
    }),
    notifications: group('GROUP_NOTIFICATIONS_GROUP_CALL', {
      scheduledGroupCall: info<{ date: string }>('SCHEDULED_GROUP_CALL', 'scheduledGroupCall', {
        // The date is text and passes unchanged, so the caller has to format it for the user
        // beforehand.
        values: ({ date }) => ({ date }),
      }),
    }),
  },
  inviteOrAddParticipants: {
    autoOpenWindows: windowsGroup('GROUP_NOTIFICATIONS_INVITE_OR_ADD_PARTICIPANTS', {
      autoShow: switchOnly('AUTO_SHOW_INVITE_OR_ADD_PARTICIPANTS'),
    }),
  },
  participants: {
    errors: group('GROUP_ERRORS_PARTICIPANTS', {
      moderationError: error<Failure>('MODERATION_ERROR', 'moderationError', {
        // Stricter with the cause than `groupCallError`: the cause 'Forbidden' is kept, but an
        // `Error` or another object as the cause becomes undefined instead of being turned into
        // text. The message isn't filtered.
        values: ({ cause, message }) => ({ cause: textOrNothing(cause), message }),
      }),
      participantsSomethingWentWrong: error<{ message?: unknown }>(
        'PARTICIPANTS_SOMETHING_WENT_WRONG',
        'participantsSomethingWentWrong',
        { values: ({ message }) => ({ message }) },
      ),
      notExistsParticipants: error('NOT_EXISTS_PARTICIPANTS', 'notExistsParticipants'),
      couldNotAddParticipants: error('COULD_NOT_ADD_PARTICIPANTS', 'couldNotAddParticipants'),
      remoteBrowserSourceNotAvailable: error('REMOTE_BROWSER_SOURCE_NOT_AVAILABLE', 'remoteBrowserSourceNotAvailable'),
      failedToAddSurfoParticipant: error('FAILED_TO_ADD_SURFO_PARTICIPANT', 'failedToAddSurfoParticipant'),
      theServerSettingDoesNotAllowTheParticipantToBeShownInTheLayout: error(
        'THE_SERVER_SETTING_DOES_NOT_ALLOW_THE_PARTICIPANT_TO_BE_SHOWN_IN_THE_LAYOUT',
        'theServerSettingDoesNotAllowTheParticipantToBeShownInTheLayout',
      ),
      theServerSettingDoesNotAllowTheParticipantToBeHiddenInTheLayout: error(
        'THE_SERVER_SETTING_DOES_NOT_ALLOW_THE_PARTICIPANT_TO_BE_HIDDEN_IN_THE_LAYOUT',
        'theServerSettingDoesNotAllowTheParticipantToBeHiddenInTheLayout',
      ),
    }),
    notifications: group('GROUP_NOTIFICATIONS_PARTICIPANTS', {
      participantsAvailable: info('PARTICIPANTS_AVAILABLE', 'participantsAvailable'),
      participantsBlocked: info('PARTICIPANTS_BLOCKED', 'participantsBlocked'),
    }),
    success: group('GROUP_SUCCESS_PARTICIPANTS', {
      youHaveBeenPromotedToParticipant: success('PARTICIPANT_ROLE_CHANGE', 'youHaveBeenPromotedToParticipant'),
    }),
  },
  wordRequest: {
    errors: group('GROUP_ERRORS_WORD_REQUEST', {
      wordRequestError: error('WORD_REQUEST_ERROR', 'failedToRequestWord'),
      wordRequestErrorUnauthorized: error('WORD_REQUEST_ERROR_UNAUTHORIZED', 'wordRequestErrorUnauthorized'),
      cancelWordRequestError: error('CANCEL_WORD_REQUEST_ERROR', 'cancelWordRequestError'),
      cancelWordRequestErrorUnauthorized: error(
        'CANCEL_WORD_REQUEST_ERROR_UNAUTHORIZED',
        'cancelWordRequestErrorUnauthorized',
      ),
    }),
    notifications: group('GROUP_NOTIFICATIONS_WORD_REQUEST', {
      requestWordRejected: success('REQUEST_WORD_REJECTED', 'requestWordRejected', { timeoutHiding: 10_000 }),
      requestWordAccepted: success('REQUEST_WORD_ACCEPTED', 'requestWordAccepted', { timeoutHiding: 10_000 }),
      requestWordAcceptedUnmuteMic: success('REQUEST_WORD_ACCEPTED_UNMUTE_MIC', 'requestWordAcceptedUnmuteMic', {
        timeoutHiding: 10_000,
      }),
    }),
  },
  whiteBoard: {
    errors: group('GROUP_ERRORS_WHITE_BOARD', {
      whiteBoardDisabledByModerator: error('WHITE_BOARD_DISABLED_BY_MODERATOR_ERROR', 'whiteBoardDisabledFromServer'),
    }),
  },
  background: {
    notifications: group('GROUP_NOTIFICATIONS_BACKGROUND', {
      warningLowFpsBlurMode: prompt('WARNING_LOW_FPS_REPLACE_BLUR_MODE', 'warningLowFpsBlurMode', lowFrameRate),
      warningLowFpsReplaceBackgroundImageMode: prompt(
        'WARNING_LOW_FPS_REPLACE_BACKGROUND_MODE',
        'warningLowFpsReplaceBackgroundImageMode',
        lowFrameRate,
      ),
    }),
  },
  confirms: confirmationsGroup('GROUP_CONFIRMS_ALL', {
    confirmEndCall: confirmation<{ isUnexpected: boolean }>(
      'CONFIRM_END_CALL',
      'confirmEndCall',
      undefined,
      ({ isUnexpected }) => isUnexpected,
    ),
    confirmHangUp: confirmation('CONFIRM_HANG_UP', 'confirmHangUpConference'),
    confirmStartOutgoingCall: confirmation<{ data: string }>(
      'CONFIRM_START_OUTGOING_CALL',
      'confirmStartOutgoingCall',
      ({ data }) => ({ data }),
    ),
    confirmChangeLayout: confirmation('CONFIRM_CHANGE_LAYOUT', 'confirmChangeLayout'),
    confirmRemoveConnectionProfile: confirmation('CONFIRM_REMOVE_CONNECTION_PROFILE', 'confirmRemoveConnectionProfile'),
    confirmLogout: confirmation('CONFIRM_LOGOUT', 'confirmLogout'),
    confirmClearHistory: confirmation('CONFIRM_CLEAR_HISTORY', 'confirmClearHistory'),
    confirmClearChat: confirmation('CONFIRM_CLEAR_CHAT', 'confirmClearChat'),
    confirmRemoveHistoryItem: confirmation('CONFIRM_REMOVE_HISTORY_ITEM', 'confirmRemoveHistoryItem'),
    confirmRemoveContact: confirmation('CONFIRM_REMOVE_CONTACT', 'confirmRemoveContact'),
    confirmStopAndRemoveConference: confirmation(
      'CONFIRM_STOP_AND_REMOVE_CONFERENCE',
      'confirmStopAndRemoveConference',
    ),
    confirmStopConference: confirmation('CONFIRM_STOP_CONFERENCE', 'confirmStopConference'),
    confirmRemoveConference: confirmation('CONFIRM_REMOVE_CONFERENCE', 'confirmRemoveConference'),
  }),
  stateOfDevicesOnTheServer: {
    notifications: group('GROUP_NOTIFICATIONS_STATE_OF_DEVICES_ON_THE_SERVER', {
      mainCamStartedFromServer: info('MAIN_CAM_STARTED_FROM_SERVER', 'mainCamStartedFromServer'),
      mainCamStoppedFromServer: info('MAIN_CAM_STOPPED_FROM_SERVER', 'mainCamStoppedFromServer'),
      micStartedFromServer: info('MIC_STARTED_FROM_SERVER', 'micStartedFromServer'),
      micStoppedFromServer: info('MIC_STOPPED_FROM_SERVER', 'micStoppedFromServer'),
    }),
  },
  uncontrolled: {
    syncCamStateWithServer: uncontrolledGroup('GROUP_SYNC_CAM_STATE_WITH_SERVER', {
      confirmStartMainCamFromServer: promptConfirmation(
        'CONFIRM_START_MAIN_CAM_FROM_SERVER',
        'confirmStartMainCamFromServer',
      ),
      confirmStopMainCamFromServer: promptConfirmation(
        'CONFIRM_STOP_MAIN_CAM_FROM_SERVER',
        'confirmStopMainCamFromServer',
      ),
    }),
    syncMicStateWithServer: uncontrolledGroup('GROUP_SYNC_MIC_STATE_WITH_SERVER', {
      confirmStartMicFromServer: promptConfirmation('CONFIRM_START_MIC_FROM_SERVER', 'confirmStartMicFromServer'),
      confirmStopMicFromServer: promptConfirmation('CONFIRM_STOP_MIC_FROM_SERVER', 'confirmStopMicFromServer'),
    }),
    pwa: uncontrolledGroup('GROUP_PWA', {
      confirmInstallApp: promptConfirmation('CONFIRM_UPDATE', 'confirmInstallApp'),
      confirmUpdate: promptConfirmation('CONFIRM_UPDATE', 'confirmUpdate'),
    }),
    serverCertificate: uncontrolledGroup('GROUP_SERVER_CERTIFICATE', {
      confirmUntrustedCertificate: yesOnlyConfirmation<ServerCertificate>(
        'CONFIRM_UNTRUSTED_CERTIFICATE',
        'confirmUntrustedCertificate',
        toCertificateValues,
        () => true,
      ),
      confirmChangedCertificate: warningConfirmation<ServerCertificate>(
        'CONFIRM_CHANGED_CERTIFICATE',
        'confirmChangedCertificate',
        toCertificateValues,
        () => true,
      ),
    }),
  },
  conferences: {
    errors: group('GROUP_ERRORS_CONFERENCES', {
      failedToStartMeeting: error('FAILED_TO_START_CONFERENCE', 'failedToStartConference'),
      failedToScheduleMeeting: error('FAILED_TO_SCHEDULE_CONFERENCE', 'failedToScheduleConference'),
      failedToEditMeeting: error('FAILED_TO_EDIT_CONFERENCE', 'failedToEditConference'),
      failedToSaveChanges: error('FAILED_TO_CREATE_CONFERENCE', 'failedToSaveChanges'),
      failedToCancelMeeting: error<Failure>('FAILED_TO_CANCEL_CONFERENCE', 'failedToCancelConference', {
        // The defaults step in when a field is absent or undefined, so both values are there even
        // for `show({})`. Null isn't replaced and passes through.
        values: ({ cause = '', message = '' }) => ({ cause, message }),
      }),
      failedToDeleteConference: error('FAILED_TO_DELETE_CONFERENCE', 'failedToDeleteConference'),
      failedToStopAndDeleteConference: error('FAILED_TO_STOP_AND_DELETE_CONFERENCE', 'failedToStopAndDeleteConference'),
      failedToStopConference: error('FAILED_TO_STOP_CONFERENCE', 'failedToStopConference'),
      failedToLoadData: error('FAILED_TO_LOAD_DATA', 'failedToLoadData'),
    }),
    notifications: group('GROUP_NOTIFICATIONS_CONFERENCES', {
      settingsSaved: info('SETTINGS_SAVED', 'settingsSaved'),
      conferenceStarted: info('CONFERENCE_STARTED', 'conferenceStarted'),
      conferenceStopped: info('CONFERENCE_STOPPED', 'conferenceStopped'),
      conferenceDeleted: info('CONFERENCE_DELETED', 'conferenceDeleted'),
      conferenceStoppedAndDeleted: info('CONFERENCE_STOPPED_AND_DELETED', 'conferenceStoppedAndDeleted'),
    }),
  },
  extensionOfTheConference: {
    success: group('GROUP_SUCCESS_EXTENSION_OF_THE_CONFERENCE', {
      theMeetingWasSuccessfullyExtended: success(
        'THE_CONFERENCE_WAS_SUCCESSFULLY_EXTENDED',
        'theConferenceWasSuccessfullyExtended',
        { singleton: true },
      ),
    }),
    errors: group('GROUP_ERRORS_EXTENSION_OF_THE_CONFERENCE', {
      failedToExtendMeeting: error('FAILED_TO_EXTEND_CONFERENCE', 'failedToExtendConference', {
        singleton: true,
        autoHide: true,
      }),
    }),
    notifications: group('GROUP_NOTIFICATIONS_EXTENSION_OF_THE_CONFERENCE', {
      theMeetingWillEndInMinutes: promptWithId<{
        /**
         * Used by the label of the button alone, not by the message.
         */
        extendTimeInMinutes: number;
        /**
         * Used by the message alone. Both times are in minutes, so mixing them up would still
         * compile.
         */
        minutesToEnd: number;
        /**
         * Runs for the button and for a click on the desktop message alike, so it must suit both.
         */
        onClick: () => void;
      }>('THE_CONFERENCE_WILL_END_IN_MINUTES', 'theConferenceWillEndInMinutes', {
        singleton: true,
        autoHide: false,
        // The message gets its number as text. With `minutesToEnd: 5` and `extendTimeInMinutes:
        // 15`, it receives `{ minutesToEnd: '5' }`, and the 15 goes to the button.
        values: ({ minutesToEnd }) => ({ minutesToEnd: String(minutesToEnd) }),
        button: {
          text: 'extendByMinutes',
          // The label is a text of its own and has its own values; those of the message above
          // aren't meant for it.
          values: ({ extendTimeInMinutes }) => ({ extendTimeInMinutes }),
          // Without `isHiding`, pressing the button doesn't hide the prompt by itself, unlike with
          // the low frame rate prompts.
          onClick: ({ onClick }) => onClick,
        },
        system: {
          logger: 'resolveNotificationsExtensionOfTheMeeting',
          error: false,
          // A click on the desktop message extends nothing by itself: it hands over the caller's
          // callback, the same one that the button runs.
          onClick: ({ onClick }) => onClick,
        },
      }),
    }),
  },
  recvQuality: {
    errors: group('GROUP_ERRORS_RECV_QUALITY', {
      changeRecvQualityError: error('CHANGE_RECV_QUALITY_ERROR', 'failedToChangeRecvQuality'),
    }),
  },
  releaseNotes: {
    autoOpenWindows: windowsGroup('GROUP_NOTIFICATIONS_RELEASE_NOTES', {
      releaseNotes: switchOnly('SHOW_RELEASE_NOTES'),
    }),
  },
  featureTour: {
    notifications: group('GROUP_NOTIFICATIONS_FEATURE_TOUR', {
      showUnavailable: info('TOUR_UNAVAILABLE', 'featureTourUnavailable'),
    }),
  },
};

/**
 * Keeps a cause only if it can be shown as it stands. 'Timeout' stays 'Timeout', while `new
 * Error('Timeout')`, a number or null become undefined. The entries with `failure` differ: there
 * an `Error` as the cause is shown by its message. As a function declaration it is hoisted, so the
 * entries above can refer to it.
 */
function textOrNothing(value: unknown) {
  // An empty text is still a string and is returned as it is, because the check is on the type and
  // not on whether there is something to read.
  return typeof value === 'string' ? value : undefined;
}
