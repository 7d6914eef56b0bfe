/*
 * Ties the panel's display to what lies outside it: the hotkey, the platform, the opened state of
 * the share and macOS full screen. Effects that must be undone go through keepWhile, which gets
 * the undo as a return value; plain values are copied into the models at the start and on change.
 */
import { switchReaction, watchReaction } from '@pelora/framework';

import { keepWhile } from '../../keepWhile';
import { AT_START, defineReaction } from './defineReaction';

export const ToggleVideoPanelHotkey = defineReaction(({ instance, dependencies: { coreApi } }) =>
  keepWhile(instance.canToggleVideoPanel, () =>
    coreApi.actionsOrchestrator.setKeyAlt9NextAction(() => {
      // Checked again at the moment of the key press, since the state may have changed since the
      // handler was set.
      if (instance.canToggleVideoPanel()) coreApi.toggleShareOpened();
    }),
  ),
);

export const SyncShareEnvironment = defineReaction(({ instance, dependencies: { coreApi } }) =>
  watchReaction(
    () => ({ isMacOS: coreApi.hasMacOS(), isSupportedAudioCapture: coreApi.hasSupportedAudioCapture() }),
    (environment) => instance.environment.syncEnvironment(environment),
    { ...AT_START, compare: 'shallow' },
  ),
);

export const SyncShareOpened = defineReaction(({ services: { shareSession }, dependencies: { coreApi } }) =>
  switchReaction(
    coreApi.hasShareOpened,
    () => shareSession.open(),
    () => shareSession.hide(),
    AT_START,
  ),
);

export const TrackFullscreenModeOnMac = defineReaction(({ instance, dependencies: { coreApi } }) =>
  keepWhile(instance.hasActiveContentOnMac, () => {
    const unsubscribe = coreApi.onChangeFullscreenMode(instance.fullscreenMode.setFullScreenModeOnMac);
    return () => {
      // Unsubscribing first keeps a late event from setting the mode again after the reset.
      unsubscribe();
      instance.fullscreenMode.resetFullScreenModeOnMac();
    };
  }),
);

/** On macOS a window in full screen has a desktop of its own, from which the other windows can't be captured. */
export const SyncFullscreenAvailabilityOnMac = defineReaction(({ instance, dependencies: { coreApi } }) =>
  keepWhile(
    () => instance.environment.hasMacOS() && instance.hasActiveDesktopSources(),
    () => {
      const stopWatching = watchReaction(
        () => ({
          isFullScreen: instance.fullscreenMode.hasFullScreenModeOnMac(),
          hasWindowCapture:
            coreApi.getCaptureStream() !== undefined && instance.getDesktopCaptureSourceState()?.type === 'window',
        }),
        ({ isFullScreen, hasWindowCapture }, previous) => {
          // Only the step from false to true refreshes the lists; on the first run there is no
          // previous value, so starting in full screen doesn't.
          if (isFullScreen && previous?.isFullScreen === false) coreApi.forceUpdateSources();
          if (hasWindowCapture && !isFullScreen) coreApi.disableFullscreenModeMacOS();
          else coreApi.enableFullscreenModeMacOS();
        },
        { ...AT_START, compare: 'shallow' },
      );
      return () => {
        // The watch stops before the last enable, or it could disable full screen again with
        // nobody left to undo it.
        stopWatching();
        coreApi.enableFullscreenModeMacOS();
      };
    },
  ),
);
