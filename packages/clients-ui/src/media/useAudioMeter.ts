import { AnimationFrameRunner } from '@pelora/audio-utils';
import type { DebugChannel } from '@pelora/features';
import { addOnceEventListener } from '@pelora/utils';
import { useEffectEvent, useLayoutEffect } from 'react';

type AudioMeterOptions<Meter> = {
  open: (stream: MediaStream) => Meter;
  /** Shows what the meter measures, at the rate of the screen. */
  draw: (meter: Meter) => void;
  log: DebugChannel;
};

/** Measures a track for as long as the component shows it. */
export function useAudioMeter<Meter extends { resume(): Promise<void>; destroy(): Promise<void> }>(
  audioTrack: MediaStreamTrack | undefined,
  options: AudioMeterOptions<Meter>,
): void {
  const open = useEffectEvent(options.open);
  const draw = useEffectEvent(options.draw);
  const log = useEffectEvent(options.log);
  // Ends together with the element that is drawn on: a later end could leave one more frame to draw.
  useLayoutEffect(() => {
    if (!audioTrack) return undefined;
    const stream = new MediaStream([audioTrack]);
    const meter = open(stream);
    const runner = new AnimationFrameRunner();
    runner.run(() => draw(meter));
    // A page that nobody has touched yet measures nothing.
    const stopWaiting = addOnceEventListener('mousemove', () => {
      meter.resume().catch((error: unknown) => log('error resume()', error));
    });
    return () => {
      stopWaiting();
      runner.deactivate();
      meter.destroy().catch((error: unknown) => log('error destroy()', error));
      // A track keeps every stream that it is in.
      stream.removeTrack(audioTrack);
    };
  }, [audioTrack]);
}
