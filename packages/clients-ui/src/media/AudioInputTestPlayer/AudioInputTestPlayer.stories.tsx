/*
 * Shows the player in several phases with fixed props. Only the position is state, so the seek
 * slider can be moved, while the other handlers do nothing. One player gets a live track made of
 * generated tones.
 */
import { useState } from 'react';

import { AudioInputTestPlayer, type AudioInputTestPlayerProps } from './AudioInputTestPlayer';

/**
 * The product of sine and cosine lies within -1 and 1, so its squared absolute value stays in the
 * 0 to 1 that the waveform expects.
 */
const levels = Array.from({ length: 200 }, (_, index) => Math.abs(Math.sin(index / 9) * Math.cos(index / 31)) ** 2);

/**
 * The title, position and handlers come after the spread and win over it; a given `elapsedMs` is
 * only the starting position.
 */
function Player({ title, ...state }: Partial<AudioInputTestPlayerProps> & { title: string }) {
  const [elapsedMs, setElapsedMs] = useState(state.elapsedMs ?? 0);
  return (
    <div style={{ width: 520 }}>
      <AudioInputTestPlayer
        phase="idle"
        isAvailable
        isRecorded={false}
        durationMs={0}
        recordingLimitMs={60_000}
        waveform={levels}
        primaryLabel="Record"
        statusLabel="Ready to record"
        positionLabel={`Position of ${title}`}
        deleteLabel="Delete"
        {...state}
        title={title}
        elapsedMs={elapsedMs}
        onPrimary={() => {}}
        onSeek={setElapsedMs}
        onCancel={() => {}}
      />
    </div>
  );
}

function Microphone() {
  const [track] = useState(() => {
    const context = new AudioContext();
    const destination = context.createMediaStreamDestination();
    for (const frequency of [300, 2000, 5000]) {
      const tone = new OscillatorNode(context, { frequency });
      tone.connect(destination);
      tone.start();
    }
    return destination.stream.getAudioTracks()[0];
  });
  return <Player title="Live microphone" track={track} />;
}

export const Phases = () => (
  <>
    <Microphone />
    <Player title="Recording" phase="recording" elapsedMs={24_000} primaryLabel="Stop" />
    <Player title="Recorded" phase="ready" isRecorded durationMs={24_000} elapsedMs={9000} primaryLabel="Listen" />
    <Player title="No microphone" isAvailable={false} statusLabel="No microphone found" />
  </>
);
