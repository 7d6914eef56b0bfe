/*
 * Makes sound for tests without a microphone or stored files: a live track from an audio context,
 * and a WAV file put together byte by byte. Both functions register their cleanup with
 * `onTestFinished`, so they must be called while a test runs.
 */
import { onTestFinished } from 'vitest';

/** An audio track that hums at `frequency`, as loud as can be, or without one is all noise. It ends with the test. */
export function createSoundTrack(frequency?: number): MediaStreamTrack {
  const audioContext = new AudioContext();
  const destination = new MediaStreamAudioDestinationNode(audioContext, { channelCount: 1 });
  // A frequency of 0 counts as none and gives noise.
  if (frequency) {
    const hum = new OscillatorNode(audioContext, { frequency });
    hum.connect(destination);
    hum.start();
  } else {
    const buffer = new AudioBuffer({ length: 4096, sampleRate: audioContext.sampleRate });
    // Each sample is -1 or 1, so the noise is at full scale throughout.
    buffer.copyToChannel(
      Float32Array.from({ length: buffer.length }, () => (Math.random() < 0.5 ? -1 : 1)),
      0,
    );
    const noise = new AudioBufferSourceNode(audioContext, { buffer, loop: true });
    noise.connect(destination);
    noise.start();
  }
  onTestFinished(() => audioContext.close());
  return destination.stream.getAudioTracks()[0]!;
}

/** A sound file of silence. */
export function createSilentFile(durationInSeconds: number): string {
  const sampleRate = 8000;
  // One byte per sample, so this is also the size of the data: 0.05 s gives 400.
  const sampleCount = Math.round(sampleRate * durationInSeconds);
  const encoder = new TextEncoder();
  const header = new DataView(new ArrayBuffer(44));
  const writeText = (offset: number, text: string) => new Uint8Array(header.buffer).set(encoder.encode(text), offset);
  writeText(0, 'RIFF');
  // The size of what follows these first 8 bytes: the other 36 of the header and the samples, so
  // 436 for 400 samples. `true` writes little-endian, as WAV demands.
  header.setUint32(4, 36 + sampleCount, true);
  writeText(8, 'WAVEfmt ');
  header.setUint32(16, 16, true);
  header.setUint16(20, 1, true);
  header.setUint16(22, 1, true);
  header.setUint32(24, sampleRate, true);
  header.setUint32(28, sampleRate, true);
  header.setUint16(32, 1, true);
  header.setUint16(34, 8, true);
  writeText(36, 'data');
  header.setUint32(40, sampleCount, true);
  // Samples of 8 bits are unsigned, so silence is 128 and not 0.
  const url = URL.createObjectURL(new Blob([header, new Uint8Array(sampleCount).fill(128)], { type: 'audio/wav' }));
  onTestFinished(() => URL.revokeObjectURL(url));
  return url;
}
