/*
 * Shows the level meter on a generated 1000 Hz tone instead of a microphone. The audio graph is
 * built in a state initializer, so it survives re-renders.
 */
import { useState } from 'react';

import { AudioInputLevel } from './AudioInputLevel';

export const Microphone = () => {
  const [stream] = useState(() => {
    const context = new AudioContext();
    const destination = context.createMediaStreamDestination();
    const tone = new OscillatorNode(context, { frequency: 1000 });
    tone.connect(destination);
    tone.start();
    return destination.stream;
  });
  return (
    <div style={{ width: 320 }}>
      <AudioInputLevel audioTrack={stream.getAudioTracks()[0]!} label="Level" />
    </div>
  );
};
