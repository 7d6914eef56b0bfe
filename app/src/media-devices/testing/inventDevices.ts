/*
 * Replaces the page's media devices with a known set for one test. The two spied methods answer
 * from shared state: `plugged` decides what is listed and found, `failures` what is refused, and
 * `answer` how long a request waits. The returned controls change that state, and every track
 * handed out is recorded so that a test can see which devices are in use. One camera is real and
 * needs a browser that has one; the others are made from a canvas or an oscillator.
 */
import { onTestFinished, vi } from 'vitest';

import { createCanvas, deferred, fill } from '@pelora/utils';

/** The hertz at which each microphone hums. */
export const TONES = { Desk: 1000, Headset: 3000 };
/** "Front" is the browser's own invented camera, which is green; "Side" is red all over. */
const KINDS = {
  Front: 'videoinput',
  Side: 'videoinput',
  Desk: 'audioinput',
  Headset: 'audioinput',
  Speakers: 'audiooutput',
};

export type DeviceName = keyof typeof KINDS;
export type InventedDevices = Awaited<ReturnType<typeof inventDevices>>;

/**
 * Listing goes through this array, so devices keep the order of `KINDS` even when one is unplugged
 * and plugged in again.
 */
const ALL_DEVICES = Object.keys(KINDS) as DeviceName[];

/** Until the test's end the page has these devices in place of the browser's, and they can be unplugged, busy or refused. */
export async function inventDevices(names: readonly DeviceName[] = ALL_DEVICES) {
  const { mediaDevices } = navigator;
  // The real method and the real camera must be fetched before the spies below are installed, or
  // they would come from the invented devices. `bind` is needed because the method fails without
  // its `navigator.mediaDevices`.
  const openReal = mediaDevices.getUserMedia.bind(mediaDevices);
  const realCamera = (await mediaDevices.enumerateDevices()).find(({ kind }) => kind === 'videoinput');
  const idOf = (name: DeviceName) => (name === 'Front' ? realCamera!.deviceId : `id-${name}`);
  const plugged = new Set(names);
  const failures = new Map<DeviceName, DOMException>();
  const opened: { name: DeviceName; track: MediaStreamTrack }[] = [];
  const audioContext = new AudioContext();
  const painters: ReturnType<typeof setInterval>[] = [];
  let answer = Promise.resolve();

  async function open(name: DeviceName, constraints: MediaStreamConstraints): Promise<MediaStream> {
    if (name === 'Front') return openReal(constraints);
    if (name === 'Desk' || name === 'Headset') {
      const destination = audioContext.createMediaStreamDestination();
      const oscillator = new OscillatorNode(audioContext, { frequency: TONES[name] });
      // A sine wave peaks at 1, so the gain of 0.5 makes the microphone's peak 0.5.
      oscillator.connect(new GainNode(audioContext, { gain: 0.5 })).connect(destination);
      oscillator.start();
      return destination.stream;
    }
    const canvas = createCanvas(640, 360);
    // A captured canvas gives new frames only when it is painted, so the same red is painted again
    // about 30 times a second.
    painters.push(setInterval(() => fill(canvas, { width: 640, height: 360, color: '#ff0000' }), 33));
    const stream = canvas.captureStream();
    const track = stream.getTracks()[0]!;
    const applyConstraints = track.applyConstraints.bind(track);
    Object.assign(track, {
      // A canvas track has no device behind it, so only the size is passed on and other
      // constraints, such as a device id, are dropped. The two methods after it make the track
      // report the invented camera's id and a 640 by 360 limit.
      applyConstraints: ({ width, height }: MediaTrackConstraints) => applyConstraints({ width, height }),
      getSettings: () => ({ deviceId: idOf(name), width: 640, height: 360 }),
      getCapabilities: () => ({ width: { max: 640 }, height: { max: 360 } }),
    });
    return stream;
  }

  const enumerateDevices = vi.spyOn(mediaDevices, 'enumerateDevices').mockImplementation(async () => {
    const listed = ALL_DEVICES.filter((name) => plugged.has(name));
    return listed.map(
      (name) => ({ deviceId: idOf(name), groupId: name, kind: KINDS[name], label: name }) as MediaDeviceInfo,
    );
  });
  const getUserMedia = vi.spyOn(mediaDevices, 'getUserMedia').mockImplementation(async (constraints = {}) => {
    // Waits before looking anything up, so a device unplugged while the question is open is not
    // found afterwards.
    await answer;
    // Expects an exact device id, and looks at the video when both kinds are asked for. A request
    // without such an id fails with a TypeError.
    const { deviceId } = (constraints.video || constraints.audio) as { deviceId: { exact: string } };
    const name = [...plugged].find((candidate) => idOf(candidate) === deviceId.exact);
    // Being unplugged comes before any failure: a busy device that is also unplugged is reported
    // as not found.
    if (!name) throw new DOMException('Requested device not found', 'NotFoundError');
    if (failures.has(name)) throw failures.get(name);
    const stream = await open(name, constraints);
    opened.push({ name, track: stream.getTracks()[0]! });
    return stream;
  });
  onTestFinished(async () => {
    // The browser's methods return first, then the timers, tracks and audio context that belonged
    // to this test are ended.
    enumerateDevices.mockRestore();
    getUserMedia.mockRestore();
    painters.forEach(clearInterval);
    for (const { track } of opened) track.stop();
    await audioContext.close();
  });

  return {
    idOf,
    enumerateDevices,
    getUserMedia,
    /** Every track that was handed out. */
    opened,
    /** The devices whose light is on. */
    inUse: () => opened.flatMap(({ name, track }) => (track.readyState === 'live' ? [name] : [])).toSorted(),
    plug(name: DeviceName) {
      plugged.add(name);
      mediaDevices.dispatchEvent(new Event('devicechange'));
    },
    unplug(name: DeviceName) {
      // Removed before the event goes out, so a listener that lists the devices at once no longer
      // finds it. `stop` ends the track without firing its `ended` event.
      plugged.delete(name);
      for (const entry of opened) if (entry.name === name) entry.track.stop();
      mediaDevices.dispatchEvent(new Event('devicechange'));
    },
    occupy(name: DeviceName) {
      const source = KINDS[name] === 'videoinput' ? 'video' : 'audio';
      // Affects later requests only: open tracks keep running, and the failure stays until
      // `repair`.
      failures.set(name, new DOMException(`Could not start ${source} source`, 'NotReadableError'));
    },
    refuse: (name: DeviceName) => failures.set(name, new DOMException('Permission denied', 'NotAllowedError')),
    repair: (name: DeviceName) => failures.delete(name),
    /** The browser asks the user, until the returned function is called. */
    holdAnswers(): () => void {
      // Requests made before this call are not held. Once released, the promise stays resolved, so
      // later requests pass without waiting.
      const { promise, resolve } = deferred();
      answer = promise;
      return () => resolve();
    },
  };
}
