// These run in the client's page, so they can use nothing from outside themselves.

/** Notes every track that the page takes from a camera or microphone from now on. */
export function watchDevices(): void {
  const { mediaDevices } = navigator;
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  const tracks: MediaStreamTrack[] = [];
  Object.assign(globalThis, { deviceTracks: tracks });
  mediaDevices.getUserMedia = async (constraints) => {
    const stream = await open(constraints);
    tracks.push(...stream.getTracks());
    return stream;
  };
}

/** Of all the tracks in the page, takes those of the invented devices that `watchDevices` came too late for. */
export function watchTracks(found: MediaStreamTrack[]): void {
  const { deviceTracks } = globalThis as unknown as { deviceTracks: MediaStreamTrack[] };
  const isOfDevice = (track: MediaStreamTrack) => /^fake/i.test(track.label);
  // The prototypes of the subclasses are among the objects found, and have no label to read.
  const tracks = found.filter((track) => !Object.hasOwn(track, 'constructor'));
  deviceTracks.unshift(...tracks.filter((track) => isOfDevice(track) && !deviceTracks.includes(track)));
}

export function listOpenDevices(): string[] {
  const { deviceTracks } = globalThis as unknown as { deviceTracks: MediaStreamTrack[] };
  const open = deviceTracks.filter(({ readyState }) => readyState === 'live');
  return [...new Set(open.map(({ kind }) => (kind === 'audio' ? 'microphone' : 'camera')))].toSorted();
}

/** Tells for some third of a second what a video shows. */
export async function glance(video: HTMLVideoElement): Promise<'nothing' | 'a still picture' | 'a moving picture'> {
  if (!video.videoWidth || video.paused) return 'nothing';
  const pen = new OffscreenCanvas(64, 36).getContext('2d', { willReadFrequently: true })!;
  const look = () => {
    pen.drawImage(video, 0, 0, 64, 36);
    return pen.getImageData(0, 0, 64, 36).data;
  };
  const before = look();
  await new Promise((resolve) => setTimeout(resolve, 300));
  return look().some((value, at) => Math.abs(value - before[at]!) > 30) ? 'a moving picture' : 'a still picture';
}

/** Whether the page plays a call's sound within `seconds`. */
export async function listen(seconds: number): Promise<boolean> {
  const streams = [...document.querySelectorAll<HTMLMediaElement>('audio, video')]
    .filter(({ paused, muted, volume }) => !paused && !muted && volume > 0)
    .map(({ srcObject }) => srcObject)
    .filter((source) => source instanceof MediaStream)
    .filter((stream) => stream.getAudioTracks().length > 0);
  if (streams.length === 0) return false;
  const context = new AudioContext();
  const analyser = new AnalyserNode(context, { fftSize: 16_384 });
  for (const stream of streams) context.createMediaStreamSource(stream).connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  try {
    while (context.currentTime < seconds) {
      await new Promise((resolve) => setTimeout(resolve, 50));
      analyser.getFloatTimeDomainData(samples);
      if (samples.some((sample) => Math.abs(sample) > 0.01)) return true;
    }
    return false;
  } finally {
    await context.close();
  }
}
