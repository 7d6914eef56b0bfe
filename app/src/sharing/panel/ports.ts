/*
 * Draws the line between the share panel and the rest of the application: the types say which
 * readers, commands and subscriptions the host must supply, and one factory turns them into the
 * core API that reactions and services use. The factory passes the inputs through and adds named
 * methods for the panel's notifications, so callers needn't know how the notificator groups them.
 * Commands that talk to the server stay in a separate type, and both reach the panel together as
 * its dependencies.
 */
import type { ExecutableAction } from '@pelora/framework';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';

import type { UpdatePresentationParameters } from '../../connection';
import type { ScreenShareRequester, UserMediaSettings } from '../../media-devices';
import type { Notificator, RequestPictureInPicture } from '../../shared';
import type { PresentationCommands } from '../capture/resolveRequestStartPresentation';
import type { MediaSharingCommands, MediaSharingState } from '../contracts';

type ManagerCommands = Omit<
  MediaSharingCommands,
  'failShare' | 'replaceFile' | 'resetFile' | 'setPriorityStream' | 'toggleCaptureAudioEnabled'
>;
type ManagerState = Pick<
  MediaSharingState,
  | 'getCaptureStream'
  | 'getResolution'
  | 'getScreenSources'
  | 'getSettings'
  | 'hasEnabledCaptureAudio'
  | 'hasPendingOrCapturedShareAudio'
>;

/** Every reader is observable, but for `hasActiveShareAudioTrack`. */
export type ShareContentCoreInputs = ManagerCommands &
  ManagerState & {
    /**
     * Since MobX can't track this one, read it once for the present value and take changes from
     * the subscription below.
     */
    hasActiveShareAudioTrack(): boolean;
    /**
     * May return no unsubscriber, so a caller needs a fallback when it must hand one back.
     */
    onChangeShareAudioTrackActive(handler: (isActive: boolean) => void): (() => void) | undefined;
    setVolumeShareAudioTrack(volume: number): void;
    stopFileSharing(): Promise<void>;
    screenShare: ScreenShareRequester;
    getUserMediaSettings(): Pick<UserMediaSettings, 'isMutedAudioByClient' | 'isMutedAudioByServer'>;

    /**
     * Undefined while no room is active. Updates compare it before and after waiting, to drop work
     * begun for another room.
     */
    getActiveRoom(): string | undefined;
    hasActiveShare(): boolean;
    /**
     * Wider than hasActiveShare: a start gives way to a share that is only requested, too.
     */
    hasActiveOrRequestedShare(): boolean;
    hasDuplexSendingMediaMode(): boolean;
    subscribePresentationStoppedByServerCommand(handler: () => void): () => void;
    subscribeCameraStoppedByServerCommand(handler: () => void): () => void;

    hasShareOpened(): boolean;
    openShare(): void;
    toggleShareOpened(): void;
    hideWorkspaceBottom(): void;
    closeWorkspaceShare(): void;
    hasAvailableContentHint(): boolean;
    hasCompactOrSuperCompactMode(): boolean;
    disableConferenceAudio(): void;
    enableConferenceAudio(): void;
    requestPictureInPicture: RequestPictureInPicture;
    actionsOrchestrator: KeyboardActionsOrchestrator;
    notificator: Notificator;

    hasMacOS(): boolean;
    hasSupportedAudioCapture(): boolean;
    enableFullscreenModeMacOS(): void;
    disableFullscreenModeMacOS(): void;
    onChangeFullscreenMode(handler: (isFullScreen: boolean) => void): () => void;
  };

/** The presentation commands of the connection. */
export type ShareContentServerApi = Omit<PresentationCommands, 'subscribePresentationStoppedByServerCommand'> & {
  executeUpdatePresentation: ExecutableAction<UpdatePresentationParameters, unknown>['execute'];
  cancelUpdatePresentation(): void;
};

/**
 * The spread copies own properties only, so methods on the prototype of a class instance would be
 * lost. Members are also handed on as bare functions, as callbacks and as undo steps, and so must
 * not depend on their receiver.
 */
export function createShareContentCoreApi(inputs: ShareContentCoreInputs) {
  const { errors } = inputs.notificator.screenShare;
  const { fileNotSupported } = inputs.notificator.others.errors;
  const muted = inputs.notificator.micIsMutedPresentation.errors;
  return {
    ...inputs,
    // The void drops whatever show returns, so these methods give callers nothing to await.
    showMutedShareAudioNotification: () => void muted.presentationSoundIsMutedDueToMicrophoneTurnedOffFromServer.show(),
    hideMutedShareAudioNotification: () => void muted.hideAll(),
    showPresentationStoppedDueToRoomChangeNotification: () =>
      void errors.presentationHasBeenStoppedDueToRoomChange.show(),
    showPresentationStoppedByServerNotification: () => void errors.stoppedPresentationFromServer.show(),
    hideShareNotifications: () => void errors.hideAll(),
    showShareSourceNotAvailableNotification: () => void errors.shareScreenSourceNotAvailable.show(),
    showShareNotAvailableNotification: () => void errors.shareNotAvailable.show(),
    showFileNotSupportedNotification: (name: string) => void fileNotSupported.show({ type: name }),
    hideFileNotSupportedNotification: () => void fileNotSupported.hide(),
    hideAudioShareNotAvailableNotification: () => void errors.audioShareNotAvailable.hide(),
    showAudioShareNotAvailableNotification: () => void errors.audioShareNotAvailable.show(),
  };
}

export type ShareContentCoreApi = ReturnType<typeof createShareContentCoreApi>;
export type ShareContentDependencies = { coreApi: ShareContentCoreApi; serverApi: ShareContentServerApi };
