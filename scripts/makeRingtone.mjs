// Writes the ringtone: two short phrases of a soft mallet instrument, and a rest. Run it after changing the tune.
import { writeFileSync } from 'node:fs';

const RATE = 16_000;
const SECONDS = 3;
const PEAK = 0.6;

/** Each is its start in seconds and its semitones above the concert A. The last has died away before the loop begins again. */
const NOTES = [
  [0, 3],
  [0.16, 7],
  [0.32, 10],
  [0.48, 15],
  [0.96, 12],
  [1.12, 10],
  [1.28, 15],
];
/** Each is a multiple of the note's frequency, its strength, and the seconds in which it falls to about a third. */
const PARTIALS = [
  [1, 1, 0.22],
  [2, 0.2, 0.1],
  [4, 0.12, 0.04],
];
/** Seconds. Without it every note would begin with a click. */
const ATTACK = 0.004;

function strike(time, semitones) {
  if (time < 0) return 0;
  const phase = 2 * Math.PI * 440 * 2 ** (semitones / 12) * time;
  const partials = PARTIALS.map(
    ([multiple, strength, decay]) => strength * Math.sin(multiple * phase) * Math.exp(-time / decay),
  );
  return Math.min(time / ATTACK, 1) * partials.reduce((sum, value) => sum + value);
}

function toWave(samples) {
  const file = Buffer.alloc(44 + samples.length * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16); // the length of the format
  file.writeUInt16LE(1, 20); // plain samples
  file.writeUInt16LE(1, 22); // one channel
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28); // bytes in a second
  file.writeUInt16LE(2, 32); // bytes in a sample
  file.writeUInt16LE(16, 34); // and bits
  file.write('data', 36);
  file.writeUInt32LE(samples.length * 2, 40);
  samples.forEach((sample, index) => file.writeInt16LE(Math.round(sample * 32_767), 44 + index * 2));
  return file;
}

const samples = Array.from({ length: RATE * SECONDS }, (_, index) =>
  NOTES.reduce((sum, [start, semitones]) => sum + strike(index / RATE - start, semitones), 0),
);
const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
writeFileSync(
  new URL('../app/src/calls/hooks/ringtone.wav', import.meta.url),
  toWave(samples.map((sample) => (sample * PEAK) / loudest)),
);
