/*
 * Turns the share content store into the props and actions of a view. State getters are mostly
 * handed over uncalled, so the view reads current values when it calls them, while a few are
 * combined here with the compact mode, the device or the sharing state. User input goes the other
 * way, through actions that wrap the store's executable ones.
 */
import { PropsViewBuilder } from '@pelora/framework';
import { getBrowserInfo } from '@pelora/utils';

import { executeAction, type RequestPictureInPicture } from '../../shared';
import type { ShareContentStore } from '../panel/createShareContentStore';
import type { ShareContentHint } from '../panel/model/values';

export class ShareContentPresenter extends PropsViewBuilder<ShareContentStore> {
  override createActions() {
    const actions = this.store.executableActions;
    const requestPictureInPicture: RequestPictureInPicture = (request) =>
      executeAction(actions.requestPictureInPicture, request);
    return {
      // A null host becomes undefined, which is how the store action is told that there is no
      // element.
      attachVideoPlayer: (host: HTMLElement | null) => actions.attachVideoPlayer.execute(host ?? undefined),
      // The wrappers without parameters drop what a caller passes, such as a click event, so it
      // does not reach the store action.
      changeToDesktop: () => actions.changeToDesktop.execute(),
      changeToVideo: () => actions.changeToVideo.execute(),
      clearVideoSource: () => actions.clearVideoSource.execute(),
      expandSharePanel: () => actions.openShare.execute(),
      hideWorkspaceBottom: () => actions.hideWorkspaceBottom.execute(),
      refuseVideoSource: (file: File) => actions.refuseVideoSource.execute(file),
      requestPictureInPicture,
      selectDesktopSource: (id: string) => actions.selectDesktopSource.execute(id),
      selectResolution: (id: string) => actions.selectResolution.execute(id),
      selectVideoSource: (files: readonly File[]) => actions.selectVideoSource.execute(files),
      setContentHint: (hint: ShareContentHint) => actions.setContentHint.execute(hint),
      startShare: () => actions.startShare.execute(),
      toggleCaptureAudio: () => actions.toggleCaptureAudio.execute(),
      toggleSendAsMainVideo: () => actions.toggleSendAsMainVideo.execute(),
    };
  }

  createPropsView() {
    const { state } = this.store;
    // Read once when the props are built, unlike the state getters, which are called anew.
    const { isMobileDevice } = getBrowserInfo();
    const hasCompactMode = state.hasCompactOrSuperCompactMode;
    // The annotation ties the type to `createActions`, so an action added there also shows up in
    // `ShareViewProps`.
    const actions: ReturnType<ShareContentPresenter['createActions']> = this.getActions();
    return {
      actionsOrchestrator: state.actionsOrchestrator,
      getActions: () => actions,
      getAllowedFileExtensions: state.getAllowedFileExtensions,
      getCaptureStream: state.getCaptureStream,
      getContentHint: state.getContentHint,
      getDesktopSources: state.getDesktopSources,
      getResolution: state.getResolution,
      getResolutions: state.getResolutions,
      getSelectedDesktopSourceId: state.getSelectedDesktopSourceId,
      getVideoSourceUrl: state.getVideoSourceUrl,
      hasAvailablePanelContent: state.hasAvailablePanelContent,
      // Needs both a device that is not mobile and a view that is not compact; the second can
      // change between calls.
      hasAvailablePictureInPicture: () => !hasCompactMode() && !isMobileDevice,
      hasLoadingSources: state.hasNotSyncedDesktopSources,
      hasCheckedCaptureAudio: state.hasCaptureAudioEnabled,
      hasCheckedSendAsMainVideo: state.hasSendAsMainVideoEnabled,
      hasDisabledShareSettings: state.hasStartingShare,
      hasDisabledSourceTabs: state.hasActiveShareSession,
      hasDisabledStartShare: state.hasNotReadySource,
      hasFullScreenModeOnMac: state.hasFullScreenModeOnMac,
      hasHiddenModal: hasCompactMode,
      // Without a panel there is nothing to resize, so either condition is enough to hide it.
      hasHiddenResizePanel: () => !state.hasPanel() || hasCompactMode(),
      hasLoading: state.hasStartingShare,
      hasNoContent: state.hasNotActiveContent,
      // A running share suppresses the modal even if the state still asks for one. Compact mode is
      // not checked here but given separately as `hasHiddenModal`.
      hasModal: () => state.hasNotSharing() && state.hasModal(),
      hasDesktopSourceTab: state.hasDesktopSourceTab,
      hasVideoSourceTab: state.hasVideoSourceTab,
      hasSupportedAudioCapture: state.hasSupportedAudioCapture,
      hasVideoSourceLoading: state.hasVideoSourceLoading,
      hasVisibleSharePanelControls: () => !hasCompactMode(),
      // The hint can be chosen only before sharing, and only if the state reports it as available.
      hasVisibleContentHint: () => state.hasNotSharing() && state.hasAvailableContentHint(),
      hasVisibleResetSource: state.hasNotSharing,
      hasVisibleResolutionSettings: state.hasNotSharing,
    };
  }
}

/**
 * Derived from the returned object, so a prop added or renamed above changes the type that views
 * build on.
 */
export type ShareViewProps = ReturnType<ShareContentPresenter['createPropsView']>;
