import { onTestFinished } from 'vitest';

import { createCanvas, fill, getContext } from '@pelora/utils';

import { TONES } from './inventDevices';

const COLORS = {
  avatar: [23, 24, 38],
  green: [0, 135, 0],
  red: [255, 0, 0],
  blue: [0, 0, 255],
  yellow: [255, 255, 0],
};

const screens = new WeakMap<MediaStreamTrack, HTMLVideoElement>();

/** An element that plays the track from now until the test's end. */
export function screenOf(track: MediaStreamTrack): HTMLVideoElement {
  const known = screens.get(track);
  if (known) return known;
  const video = document.createElement('video');
  video.muted = true;
  video.srcObject = new MediaStream([track]);
  video.play().catch(() => {}); // the track may end before its first frame
  screens.set(track, video);
  onTestFinished(() => void (video.srcObject = null));
  return video;
}

/** The colour beside where a head would be, by name where it has one. To be polled: the first frame takes a moment. */
export function colorOf(track: MediaStreamTrack | undefined): string {
  if (track?.readyState !== 'live') return 'no track';
  const video = screenOf(track);
  if (!video.videoWidth) return 'no frame';
  const context = getContext(createCanvas(40, 40), { willReadFrequently: true });
  context.drawImage(video, 0, 0, 40, 40);
  const pixel = context.getImageData(35, 10, 1, 1).data.slice(0, 3);
  const isNear = (color: number[]) => color.every((value, index) => Math.abs(value - pixel[index]!) < 22 + value / 8);
  return Object.entries(COLORS).find(([, color]) => isNear(color))?.[0] ?? `rgb(${pixel.join()})`;
}

export function listenTo(track: MediaStreamTrack) {
  const audioContext = new AudioContext();
  const analyser = new AnalyserNode(audioContext, { smoothingTimeConstant: 0 });
  audioContext.createMediaStreamSource(new MediaStream([track])).connect(analyser);
  onTestFinished(() => audioContext.close());

  return {
    /** The peak of this moment, from 0 to 1. An invented microphone hums at 0.5. */
    level() {
      const samples = new Float32Array(analyser.fftSize);
      analyser.getFloatTimeDomainData(samples);
      return Math.max(...samples.map(Math.abs));
    },
    /** The invented microphones that can be heard. */
    microphones() {
      const decibels = new Float32Array(analyser.frequencyBinCount);
      analyser.getFloatFrequencyData(decibels);
      const isHeard = (hertz: number) =>
        decibels[Math.round((hertz * analyser.fftSize) / audioContext.sampleRate)]! > -35;
      return Object.entries(TONES).flatMap(([name, hertz]) => (isHeard(hertz) ? [name] : []));
    },
  };
}

/** A picture whose left half has the first colour and whose right half has the second. */
export function paint(width: number, height: number, left: string, right = left): HTMLCanvasElement {
  const canvas = createCanvas(width, height);
  fill(canvas, { width, height, color: left });
  fill(canvas, { x: width / 2, width: width / 2, height, color: right });
  return canvas;
}
