/*
 * Gathers from the application's stores the two sets of functions that the share panel works with.
 * The core set joins media sharing with rooms, settings, notices and the shell; the server set
 * starts, updates, stops and cancels a presentation. Arrows such as hasShareOpened read their
 * store when called, so the panel sees later values without being given new inputs.
 */
import { getBrowserInfo } from '@pelora/utils';

import type { ConnectionKind } from '../../connection';
import { getConnection, type SharingStores } from '../stores';
import { createShareLogger } from './context';
import type { ShareContentCoreInputs, ShareContentServerApi } from './ports';

const logFailure = createShareLogger('commands').resolveDebugByMessage('failed');

/**
 * Makes a command that returns nothing from one that returns a promise. A rejection goes to the
 * log function, so the caller neither waits for the command nor learns that it failed.
 */
const logged = (command: () => Promise<unknown>) => () => void command().catch(logFailure);

/** Take them once for a connection: a panel whose inputs change identity is made anew, which ends its share. */
export function takeShareContentInputs(
  stores: SharingStores,
  kind: ConnectionKind,
): { core: ShareContentCoreInputs; server: ShareContentServerApi } {
  const { appState, appStateCommands, appSettingsCommands, shellApi } = stores;
  const { commands, state: sharing, shareAudio } = stores.mediaSharingManager;
  // Room, running share and server commands belong to the connection of this kind, while the media
  // sharing manager above is the same for either kind.
  const { state, executableActions } = getConnection(stores, kind);
  const { startPresentation, updatePresentation, stopPresentation } = executableActions;
  const { isMacOS } = getBrowserInfo();

  // The order matters: members written below the two spreads win over any of the same name in
  // them.
  const core: ShareContentCoreInputs = {
    ...commands,
    ...sharing,
    // Without shareAudio no track counts as active, and the two calls after this one do nothing
    // and return undefined.
    hasActiveShareAudioTrack: () => shareAudio?.isAudioTrackActive ?? false,
    onChangeShareAudioTrackActive: (handler) => shareAudio?.onChangeAudioTrackActive(handler),
    setVolumeShareAudioTrack: (volume) => shareAudio?.setVolumeShareAudioTrack(volume),
    // The async arrow gives callers a promise whatever resetFile() returns, and turns an error it
    // throws into a rejection.
    stopFileSharing: async () => commands.resetFile(),
    screenShare: stores.screenShare,
    getUserMediaSettings: stores.mediaDevicesStore.state.systemDevices.getUserMediaSettings,

    getActiveRoom: state.getRoom,
    hasActiveShare: state.hasActiveShare,
    hasActiveOrRequestedShare: state.hasShareInProgress,
    hasDuplexSendingMediaMode: state.hasDuplexSendingMediaMode,
    subscribePresentationStoppedByServerCommand: (handler) =>
      executableActions.subscribePresentationStoppedByServerCommand.subscribe(handler),
    subscribeCameraStoppedByServerCommand: (handler) =>
      executableActions.subscribeCameraStoppedByServerCommand.subscribe(handler),

    hasShareOpened: () => appState.workspaceBottomRouter.isShareOpened,
    openShare: logged(() => appStateCommands.setWorkspaceShareOpened()),
    toggleShareOpened: logged(() => appStateCommands.toggleWorkspaceShareOpened()),
    hideWorkspaceBottom: logged(() => appStateCommands.setWorkspaceHidden()),
    closeWorkspaceShare: stores.closeWorkspaceShareIfRunning,
    hasAvailableContentHint: () => appState.componentsManager.hasAvailableContentHint(),
    hasCompactOrSuperCompactMode: () => stores.appSettingsState.isCompactOrSuperCompactMode,
    disableConferenceAudio: logged(() => appSettingsCommands.disableAudio()),
    enableConferenceAudio: logged(() => appSettingsCommands.enableAudio()),
    requestPictureInPicture: stores.remoteMediaStore.requestPictureInPicture,
    actionsOrchestrator: stores.actionsOrchestrator,
    notificator: stores.notificator,

    // The platform is read once, when the inputs are taken, while support for sound capture is
    // asked of the shell at each call.
    hasMacOS: () => isMacOS,
    hasSupportedAudioCapture: () => shellApi.isSupportedAudioCapture,
    enableFullscreenModeMacOS: logged(() => shellApi.enableFullscreenModeMacOS()),
    disableFullscreenModeMacOS: logged(() => shellApi.disableFullscreenModeMacOS()),
    onChangeFullscreenMode: (handler) => shellApi.onChangeFullscreenMode(handler),
  };
  const server: ShareContentServerApi = {
    executeStartPresentation: (parameters, callbacks) => startPresentation.execute(parameters, callbacks),
    cancelStartPresentation: () => startPresentation.cancel(),
    executeUpdatePresentation: (parameters, callbacks) => updatePresentation.execute(parameters, callbacks),
    cancelUpdatePresentation: () => updatePresentation.cancel(),
    executeStopPresentation: (parameters, callbacks) => stopPresentation.execute(parameters, callbacks),
    cancelStopPresentation: () => stopPresentation.cancel(),
  };
  return { core, server };
}
