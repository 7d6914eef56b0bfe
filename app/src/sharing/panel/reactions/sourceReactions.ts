import { watchReaction } from '@pelora/framework';

import type { DesktopSourceType } from '../../contracts';
import { keepWhile } from '../../keepWhile';
import { createShareLogger } from '../context';
import { hasAvailableSource } from '../model/sources';
import type { DesktopCaptureSourceState } from '../model/values';
import { DesktopSourceRequester } from '../services/DesktopSourceRequester';
import { AT_START, defineReaction } from './defineReaction';

export const PollDesktopSources = defineReaction(({ instance, dependencies: { coreApi } }) =>
  keepWhile(instance.hasActiveDesktopSources, () => {
    coreApi.startSourcesPolling(['screen', 'window']);
    return coreApi.stopSourcesPolling;
  }),
);

export const SyncScreenSources = defineReaction(({ instance, dependencies: { coreApi } }) =>
  watchReaction(coreApi.getScreenSources, (sources) => instance.screenSource.syncSources(sources), {
    ...AT_START,
    compare: 'structural',
  }),
);

/** Makes the chosen screen or window, or the slide show that takes precedence over it, the source of the share. */
export const SyncSelectedDesktopSource = defineReaction(({ instance, services, dependencies: { coreApi } }) => {
  const logFailure = createShareLogger('SyncSelectedDesktopSource').resolveDebugByMessage('stop share failed');
  const { shareSession } = instance;
  let requester: DesktopSourceRequester | undefined;

  const stopShare = () => void services.shareSession.stop().promise.catch(logFailure);
  const handleNotReady = () => {
    if (shareSession.isSessionActive) coreApi.showShareSourceNotAvailableNotification();
    stopShare();
  };
  // Whoever no longer shares a screen has said so with the browser's or the desktop's own button, and knows it. A start that
  // fails also ends the capture, and tells of it itself.
  const resolveEndHandler = (type: DesktopSourceType) => () => {
    if (shareSession.isStarting) return;
    if (type === 'screen') stopShare();
    else handleNotReady();
  };
  const bind = (state: DesktopCaptureSourceState | undefined) => {
    requester?.cancelRequestMediaStream();
    requester = undefined;
    if (!state) return;
    if (!hasAvailableSource(state)) {
      handleNotReady();
      return;
    }
    if (shareSession.isStarting) stopShare();
    requester = new DesktopSourceRequester({
      sourceId: state.sourceId,
      typeSourcePresentation: state.type,
      screenShare: coreApi.screenShare,
      onInactive: state.isPrioritySource ? coreApi.resetPrioritySource : resolveEndHandler(state.type),
    });
    shareSession.setSource(requester);
  };

  const stopWatching = watchReaction(instance.getDesktopCaptureSourceState, bind, { ...AT_START, compare: 'shallow' });
  return () => {
    stopWatching();
    bind(undefined);
  };
});
