/*
 * Connects the sharing manager to the shell, the media devices and the call state, and creates the
 * views around it. The manager gets a set of small adapters in place of the parts themselves, so
 * it depends neither on the shell's method names nor on the connections. The panel and the preview
 * load their code late, each with its own condition, while the share button is imported directly.
 */
import { watchReaction } from '@pelora/framework';
import type { ComponentType } from 'react';

import type { ConnectionKind } from '../../connection';
import { createLateView } from '../../shared';
import {
  ActionScreenShare,
  createMediaSharingManager,
  DesktopAudioRequester,
  listDisplaySources,
  type MediaSharingDependencies,
  type MediaSharingManager,
  type SharingStores,
} from '../../sharing';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    mediaSharingManager: MediaSharingManager;
  }
}

type CaptureNeeds = Needs<'hasActiveShare' | 'hasAnyCallActive' | 'mediaDevicesStore' | 'shellApi'>;

function desktopCaptureWiring(parts: CaptureNeeds): MediaSharingDependencies {
  const { mediaDevicesStore, shellApi } = parts;
  // One requester serves both the request and the cancellation below, so a cancellation reaches
  // the object that made the request.
  const desktopAudio = new DesktopAudioRequester();
  return {
    mediaDevicesStore,
    callState: { hasCallActive: parts.hasAnyCallActive },
    desktopAudioCapture: {
      requestShare: (temporarySourceId) => desktopAudio.requestShare({ temporarySourceId }),
      cancelRequest: () => desktopAudio.cancelRequest(),
    },
    desktopCapture: {
      getSources: shellApi.isMocked
        ? listDisplaySources
        : (options) => shellApi.getSourcesDesktopCapturerWithoutSelf(options),
      // The shell's methods are called through arrows, which keeps their `this`; passed bare they
      // would lose it.
      reportSourceChanged: (sourceId) => shellApi.sendSourceChanged(sourceId),
      subscribeHighLoad: (callback) => shellApi.onChangeHighLoad(callback),
    },
    isSupportedWindowsSources: shellApi.isWindows,
    shareActivity: {
      // Fires at once with the present value, so a handler that subscribes during a running share
      // gets `{ isActive: true }` without waiting for the next change. The result of
      // `watchReaction` is returned to the subscriber.
      subscribe: (handler) =>
        watchReaction(parts.hasActiveShare, (isActive) => handler({ isActive }), { fireImmediately: true }),
    },
  };
}

export function createSharingManager(parts: CaptureNeeds & Needs<'constructOwned'>): Needs<'mediaSharingManager'> {
  return { mediaSharingManager: parts.constructOwned(() => createMediaSharingManager(desktopCaptureWiring(parts))) };
}

export function endSharingAtShutdown(parts: Needs<'addShutdownHook' | 'mediaSharingManager'>): void {
  // The manager is looked up inside the hook, when the shutdown runs, and destroyed there.
  parts.addShutdownHook(() => parts.mediaSharingManager.destroy());
}

export const createSharePanel = (parts: Needs<keyof SharingStores | 'hasAnyCallActive'>): ComponentType =>
  createLateView(async () => (await import('../../sharing/late')).createSharePanels(parts), {
    isNeeded: parts.hasAnyCallActive,
  });

export function createScreenShareAction(parts: Needs<keyof SharingStores>, kind: ConnectionKind) {
  // Each call returns a new component type, so create it once in the wiring and not in a render,
  // or React would remount the button.
  return () => <ActionScreenShare stores={parts} kind={kind} />;
}

export function createScreenSharePreview(
  parts: Needs<keyof SharingStores | 'application' | 'hasActiveShare'>,
): ComponentType {
  // Tied to a running share, while the panel above is already needed in any active call.
  return createLateView(async () => (await import('../../sharing/late')).createSharePreview(parts), {
    isNeeded: parts.hasActiveShare,
  });
}
