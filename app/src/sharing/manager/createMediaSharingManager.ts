/*
 * Builds the manager that joins the store's sharing actions, the source polling and the share
 * audio behind one set of commands. Commands that go through runLogged only log a failure, while
 * those that return the promise of runSharingCommand leave it to the caller. The flags of the
 * audio source extend the store's sharing state and also feed the notice about a muted
 * presentation. Once destroy has begun, every command throws, and the share, the file and the
 * sources are reset in the store.
 */
import { OperationRelevance, watchReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';
import { runInAction } from 'mobx';

import type { ShareMediaUpdate } from '../../media-devices';
import type { MediaSharingCommands, MediaSharingDependencies, MediaSharingManager } from '../contracts';
import { runLogged, runSharingCommand } from './runSharingCommand';
import { ShareAudioSource } from './ShareAudioSource';
import { SourcesPolling } from './SourcesPolling';

/** Returns its end, which also takes the notice away. */
function watchMutedPresentation(
  { mediaDevicesStore: { state }, callState, presentationAudioMuteNotifications: notice }: MediaSharingDependencies,
  hasCapturedShareAudio: () => boolean,
): () => void {
  // Called below without callState as its receiver, so it must work without relying on this.
  const hasActiveShare = callState?.hasActiveShare;
  if (!notice || !hasActiveShare) return noop;
  let isShown = false;
  const setShown = (isMuted: boolean) => {
    // The notice is touched only on a change. Since isShown starts as false, a first value of
    // false calls nothing, and true after true does not show it twice.
    if (isMuted !== isShown) notice[isMuted ? 'show' : 'hide']();
    isShown = isMuted;
  };
  const stopWatching = watchReaction(
    () =>
      hasActiveShare() &&
      state.mediaSharing.hasEnabledCaptureAudio() &&
      hasCapturedShareAudio() &&
      state.systemDevices.getUserMediaSettings().isMutedAudioByServer,
    setShown,
    { fireImmediately: true },
  );
  return () => {
    // The watch ends before the notice is hidden, so no reaction can show it again.
    stopWatching();
    setShown(false);
  };
}

/**
 * Puts the check in front of every command, including those that are direct references to methods
 * of the audio source. The wrapper is synchronous, so a failed check throws at the call itself,
 * even for a command that otherwise returns a promise.
 */
function guardCommands(commands: MediaSharingCommands, check: () => void): MediaSharingCommands {
  const guarded = Object.entries<(...parameters: never[]) => unknown>(commands).map(([name, run]) => [
    name,
    (...parameters: never[]) => {
      check();
      return run(...parameters);
    },
  ]);
  return Object.fromEntries(guarded) as MediaSharingCommands;
}

export function createMediaSharingManager(dependencies: MediaSharingDependencies): MediaSharingManager {
  const { executableActions: actions, state } = dependencies.mediaDevicesStore;
  const polling = new SourcesPolling(dependencies);
  const audio = new ShareAudioSource(dependencies);
  // The flags object is never replaced, so the reference can be kept. Its fields must be read
  // inside the functions below, or MobX would not track them.
  const { flags } = audio;
  const stopNotice = watchMutedPresentation(dependencies, () => flags.isCaptured);
  const fileRelevance = new OperationRelevance();
  let isDestroyed = false;

  const update = (change: ShareMediaUpdate) => runLogged(actions.updateShareMedia, change);
  const cancelFile = () => {
    // The id is made stale before the action is cancelled, so a rejection caused by the
    // cancellation is already seen as outdated in replaceFile.
    fileRelevance.cancelOperations();
    actions.replaceShareFile.cancel();
  };

  const commands: MediaSharingCommands = {
    beginShare(sourceType, getAudioVolume) {
      // Set before the store hears of the share, because the audio source reads the volume when it
      // sends the share's track to the mix.
      audio.getAudioVolume = getAudioVolume;
      update({ kind: 'begin', sourceType });
    },
    completeShare: (stream) => update({ kind: 'complete', stream }),
    replaceShare: (stream) => runSharingCommand(actions.updateShareMedia, { kind: 'replace', stream }),
    failShare(error) {
      audio.getAudioVolume = undefined;
      update({ kind: 'fail', error });
    },
    // The batch lets the end of desktop audio and what the reset changes synchronously reach
    // reactions as one step.
    resetShare: () =>
      runInAction(() => {
        audio.getAudioVolume = undefined;
        audio.stopDesktopAudio();
        return runSharingCommand(actions.updateShareMedia, { kind: 'reset' });
      }),
    setDestination: (destination) => update({ kind: 'set-destination', destination }),
    setPriorityStream: (stream) => update({ kind: 'set-priority-stream', stream }),
    setCaptureAudioEnabled: (enabled) => update({ kind: 'set-capture-audio', enabled }),
    toggleCaptureAudioEnabled: () =>
      runInAction(() => {
        actions.toggleCaptureAudio.execute();
        // The state is read after the toggle, so a deferred start runs only when capture audio has
        // just been turned on, not off.
        if (state.mediaSharing.hasEnabledCaptureAudio()) audio.runDeferredStart();
      }),
    selectSource: (id) => runLogged(actions.selectScreenShareSource, id),
    resetPrioritySource: () => runLogged(actions.setScreenSharePrioritySource, undefined),
    selectResolution: (id) => runLogged(actions.selectShareResolution, id),
    startSourcesPolling: (types) => polling.start(types),
    stopSourcesPolling: () => polling.stop(),
    forceUpdateSources: () => polling.forceUpdate(),
    // A replacement overtaken by a newer one ends quietly. If file A fails after file B was begun,
    // the promise for A resolves, while a failure of B is thrown to its caller.
    async replaceFile(file) {
      cancelFile();
      const id = fileRelevance.startOperation();
      try {
        await runSharingCommand(actions.replaceShareFile, file);
      } catch (error) {
        if (fileRelevance.hasCurrent(id)) throw error;
      }
    },
    resetFile() {
      cancelFile();
      runLogged(actions.resetShareFile, undefined);
    },
    deferDesktopAudio: audio.deferDesktopAudio,
    startDesktopAudio: (sourceId) => audio.startDesktopAudio(sourceId),
    stopDesktopAudio: audio.stopDesktopAudio,
  };

  return {
    commands: guardCommands(commands, () => {
      if (isDestroyed) throw new Error('MediaSharingManager is destroyed');
    }),
    state: {
      ...state.mediaSharing,
      hasCapturedShareAudio: () => flags.isCaptured,
      // Already true while a start is merely deferred, before any sound is captured.
      hasAvailableDesktopAudio: () => flags.isCaptured || flags.deferredStart !== undefined,
      hasPendingOrCapturedShareAudio: () => flags.isCaptured || flags.isPending,
    },
    shareAudio: audio.mix,
    async destroy() {
      if (isDestroyed) return;
      // Set before the first await, so a second destroy returns at once and commands are refused
      // during the teardown. The resets below call the actions directly, as the guarded commands
      // would throw.
      isDestroyed = true;
      cancelFile();
      stopNotice();
      audio.destroy();
      polling.destroy();
      await Promise.all([
        runSharingCommand(actions.resetShareFile, undefined),
        runSharingCommand(actions.updateShareMedia, { kind: 'reset' }),
        runSharingCommand(actions.selectScreenShareSource, undefined),
        runSharingCommand(actions.replaceScreenShareSources, { sources: [], status: 'synced' }),
      ]);
      // Runs only after the resets above have all succeeded, so the empty list is in place before
      // the status changes; a failed reset rejects destroy earlier.
      await runSharingCommand(actions.replaceScreenShareSources, { status: 'not-synced' });
    },
  };
}
