/*
 * Puts the share panel's store together from its model, services, actions and reactions, and
 * returns only its public API. The model is created by the store's factory, and the services and
 * actions work on it through a ShareContext. Outside callers get the flat set of functions from
 * toPublicApi, which mixes answers of the model with those of the core API. They read state
 * through these functions and change it through the actions.
 */
import { Store } from '@pelora/framework';

import { shareContentActions } from './actions';
import type { ShareContext } from './context';
import { ShareContent, type ShareContentInstance } from './model/ShareContent';
import type { ShareContentCoreApi, ShareContentDependencies } from './ports';
import * as audio from './reactions/audioReactions';
import * as display from './reactions/displayReactions';
import * as session from './reactions/sessionReactions';
import * as source from './reactions/sourceReactions';
import { ShareAudioService } from './services/ShareAudioService';
import { ShareSessionService } from './services/ShareSessionService';
import { VideoSourceService } from './services/VideoSourceService';

/** The environment is known before the dialog opens, and the sources are copied before one of them is bound. */
const reactions = [
  display.ToggleVideoPanelHotkey,
  display.SyncShareEnvironment,
  display.SyncShareOpened,
  audio.SyncCaptureAudioSupport,
  audio.ResetCaptureAudioOnDesktopSources,
  audio.MuteConferenceAudioOnShareAudio,
  session.UpdateShareOnSettingsChange,
  session.StopShareOnServerCommand,
  session.FinishShareOnCaptureReset,
  session.StopShareOnRoomChange,
  audio.SyncShareAudioTrackActive,
  audio.NotifyMutedShareAudio,
  display.TrackFullscreenModeOnMac,
  display.SyncFullscreenAvailabilityOnMac,
  source.PollDesktopSources,
  source.SyncScreenSources,
  source.SyncSelectedDesktopSource,
];

/**
 * Functions of the model are passed on as they are, while its properties are wrapped in arrow
 * functions. A property copied here would keep the value it had when the API was built, and a
 * reaction reading it would track nothing.
 */
function toPublicApi(instance: ShareContentInstance, coreApi: ShareContentCoreApi) {
  const { displayMode, screenSource, shareSession, shareSettings, sourceNavigation, videoSource } = instance;
  return {
    actionsOrchestrator: coreApi.actionsOrchestrator,
    getAllowedFileExtensions: videoSource.getAllowedFileExtensions,
    getCaptureStream: coreApi.getCaptureStream,
    getContentHint: instance.getContentHint,
    getDesktopSources: screenSource.getSources,
    getResolution: coreApi.getResolution,
    // Settings are asked for at each call, so a changed list of resolutions is not missed.
    getResolutions: () => coreApi.getSettings().resolutions,
    getSelectedDesktopSourceId: screenSource.getSelectedSourceId,
    getVideoSourceUrl: videoSource.getSourceUrl,
    hasActiveContent: instance.hasActiveContent,
    hasNotActiveContent: instance.hasNotActiveContent,
    // True while the share is starting and while it runs, so it covers both hasStartingShare and
    // hasSharing.
    hasActiveShareSession: () => shareSession.isSessionActive,
    hasAvailableContentHint: coreApi.hasAvailableContentHint,
    hasCaptureAudioEnabled: () => shareSettings.isCaptureAudioEnabled,
    hasCompactOrSuperCompactMode: coreApi.hasCompactOrSuperCompactMode,
    hasFullScreenModeOnMac: instance.fullscreenMode.hasFullScreenModeOnMac,
    hasNotReadySource: shareSession.hasNotReady,
    hasNotSharing: shareSession.hasNotSharing,
    // Never true together with hasStartingShare, because the session's machine is in one state at
    // a time. Both are false with no source or with one that is merely ready.
    hasSharing: () => shareSession.isSharing,
    hasStartingShare: () => shareSession.isStarting,
    hasAvailablePanelContent: shareSession.hasSharingVideo,
    hasNotSyncedDesktopSources: screenSource.hasNotSyncedSources,
    hasDesktopSourceTab: sourceNavigation.hasDesktopSourceTab,
    hasVideoSourceTab: sourceNavigation.hasVideoSourceTab,
    // The same setting decides the destination of the share: 'user-video' when it is on,
    // 'presentation' when it is off.
    hasSendAsMainVideoEnabled: () => shareSettings.isSendAsMainVideoEnabled,
    hasModal: displayMode.hasModal,
    hasPanel: displayMode.hasPanel,
    hasSupportedAudioCapture: instance.environment.hasSupportedAudioCapture,
    hasVideoSourceLoading: videoSource.hasLoading,
  };
}

/** The share of one connection, for the length of one call. Its end ends the share. */
export function createShareContentStore(dependencies: ShareContentDependencies) {
  // The factory makes a new model for each store, and with it a new state machine, so two stores
  // share no session.
  return new Store(() => ShareContent.create(), {
    dependencies,
    services: {
      videoSource: (context: ShareContext) => new VideoSourceService(context),
      shareAudio: (context: ShareContext) => new ShareAudioService(context),
      shareSession: (context: ShareContext) => new ShareSessionService(context),
    },
    executableActionFactories: shareContentActions,
    reactions,
    // The core API is passed along with the instance because some of the public answers come from
    // it and not from the model.
    instanceToPublicAPI: (instance) => toPublicApi(instance, dependencies.coreApi),
  }).getPublicAPI();
}

/**
 * Follows whatever the factory returns, so the type has no second declaration to keep in step.
 */
export type ShareContentStore = ReturnType<typeof createShareContentStore>;
