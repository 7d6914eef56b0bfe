/*
 * Shows the microphone test: a hint while the user is muted and a card with a player for recording
 * and listening back. The outer component makes the test store after mounting, over a core API
 * built from the devices' store and the app's volume settings. The card reads that store through a
 * presenter, picks its texts by status and error, and sends the player's events back as store
 * actions.
 */
import { AudioInputTestPlayer, Text, useFormatMessage } from '@pelora/clients-ui';
import { PropsViewBuilder, usePropsView } from '@pelora/framework';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useCallback } from 'react';

import type { WithAppVolume, WithDevices } from '../contracts';
import { useMountedStore } from '../useMountedStore';
import { createAudioInputTestCoreApi } from './AudioInputTestCoreApi';
import { type AudioInputTestStore, createAudioInputTestStore } from './AudioInputTestStore';

/**
 * One minute, passed to the player as a prop; nothing in this component stops a recording when it
 * is reached.
 */
const AUDIO_TEST_RECORDING_LIMIT_MS = 60_000;

/**
 * Keyed by test status. `primary` has to name what the toggle action will do in that status:
 * during 'preparing' it stops the test, hence the cancel text. 'failed' shares the texts of
 * 'idle', and the reason is told by the alert.
 */
const LABELS = {
  idle: { status: texts.audioInputTestHint, primary: texts.audioInputTestRecord },
  preparing: { status: texts.audioInputTestPreparing, primary: texts.cancellation },
  recording: { status: texts.audioInputTestRecording, primary: texts.audioInputTestStopRecording },
  ready: { status: texts.audioInputTestReady, primary: texts.audioInputTestListen },
  playing: { status: texts.audioInputTestPlaying, primary: texts.audioInputTestStopPlayback },
  failed: { status: texts.audioInputTestHint, primary: texts.audioInputTestRecord },
};

const ERRORS = {
  unsupported: texts.audioInputTestUnsupported,
  'device-unavailable': texts.audioInputTestDeviceUnavailable,
  'recording-failed': texts.audioInputTestRecordingFailed,
  'empty-recording': texts.audioInputTestEmpty,
  'playback-failed': texts.audioInputTestPlaybackFailed,
};

/**
 * The spread copies the getter functions, not their results, so the view stays current. The
 * closures pass on just what an action takes: an argument given to `onPrimary` is dropped.
 */
class AudioInputTestPresenter extends PropsViewBuilder<AudioInputTestStore> {
  createPropsView() {
    const { toggleAudioInputTest, seek, cancel } = this.store.executableActions;
    return {
      ...this.store.state,
      onPrimary: () => toggleAudioInputTest.execute(),
      onSeek: (positionMs: number) => seek.execute(positionMs),
      onCancel: () => cancel.execute(),
    };
  }
}

/** The level moves all the same, but what is recorded is as silent as the call would be. */
const MutedHint = observer(function MutedHint({ store }: WithDevices) {
  const formatMessage = useFormatMessage();
  const { isMutedAudio, isMutedAudioByServer } = store.state.systemDevices.getUserMediaSettings();
  return isMutedAudio || isMutedAudioByServer ? (
    <div role="status">
      <Text type="small">{formatMessage(texts.yourMicIsMuted)}</Text>
    </div>
  ) : null;
});

const AudioInputTestCard = observer(function AudioInputTestCard({ store }: { store: AudioInputTestStore }) {
  const formatMessage = useFormatMessage();
  const view = usePropsView(AudioInputTestPresenter, { store });
  // These three are taken out because the player gets them under other names or not at all; what
  // remains, such as `elapsedMs` and `waveform`, is spread onto it.
  const { status, error, hasRecording, ...progress } = view.getAudioInputTest();
  const isAvailable = view.hasAvailable();
  // After a failure that leaves a recording, the toggle plays it, so the button takes the label of
  // 'ready'. Without a recording it keeps that of 'failed', which offers to record.
  const { primary } = LABELS[status === 'failed' && hasRecording ? 'ready' : status];
  return (
    <div>
      {isAvailable && error && (
        <div role="alert">
          <Text type="small" color="error">
            {formatMessage(ERRORS[error])}
          </Text>
        </div>
      )}
      <AudioInputTestPlayer
        {...progress}
        phase={status}
        isAvailable={isAvailable}
        isRecorded={hasRecording}
        recordingLimitMs={AUDIO_TEST_RECORDING_LIMIT_MS}
        track={view.getTrack()}
        title={formatMessage(texts.audioInputTestTitle)}
        primaryLabel={formatMessage(primary)}
        statusLabel={formatMessage(isAvailable ? LABELS[status].status : texts.audioInputTestUnavailable)}
        positionLabel={formatMessage(texts.audioInputTestPosition)}
        deleteLabel={formatMessage(texts.audioInputTestDelete)}
        onPrimary={view.onPrimary}
        onSeek={view.onSeek}
        onCancel={view.onCancel}
      />
    </div>
  );
});

/** Records the microphone as a call would send it, and plays that back. */
export function UserAudioInputChecker({
  store,
  appSettingsState,
}: WithDevices & Pick<WithAppVolume, 'appSettingsState'>) {
  // `useCallback` is needed here: the hook's effect depends on this function, so a new one in each
  // render would make another store, set state and render again without end.
  const testStore = useMountedStore(
    useCallback(() => {
      const coreApi = createAudioInputTestCoreApi(store, {
        // Disabled app audio counts as volume 0, whatever `volumeAudio` holds. Both are read at
        // each call, not once when the store is made.
        getVolume: () => (appSettingsState.isDisabledAudio ? 0 : appSettingsState.volumeAudio),
        getIsAvailable: () => true,
      });
      return createAudioInputTestStore({ coreApi });
    }, [store, appSettingsState]),
  );
  // The store is made in a layout effect, so the first render has none and draws nothing.
  return testStore ? (
    <>
      <MutedHint store={store} />
      <AudioInputTestCard store={testStore} />
    </>
  ) : null;
}
