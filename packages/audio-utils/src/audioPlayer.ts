/*
 * Plays a sound through a fresh audio element for each `play`, after stopping the playback before
 * it. `startPlayback` returns at once, while the output device is chosen and the source is loaded
 * in the background. The `finished` promise is settled by whatever comes first: the end, an error
 * or `stop`.
 */
import { audioUtilsLogger } from './logger';
import { applySinkId, setMediaElementVolume } from './mediaElement';

const log = audioUtilsLogger.extend('createAudioPlayer');

export type AudioPlayerOptions = {
  url: string;
  /** Output device. */
  sinkId?: string;
  /** Fails when the output device can't be chosen, instead of playing elsewhere. */
  strictSinkId?: boolean;
  loop?: boolean;
  /** 0 to 1. */
  volume?: number;
};

export type AudioPlayer = {
  /** Fulfils when the sound has ended or was stopped, and rejects when it can't be played. */
  play(): Promise<void>;
  stop(): Promise<void>;
  setVolume(volume: number): void;
};

/** Plays one sound, from its beginning at each `play`. */
export function createAudioPlayer(options: AudioPlayerOptions): AudioPlayer {
  let playback: Playback | undefined;

  async function stop() {
    const stopped = playback;
    // Cleared before the wait, so that a `play` which doesn't await this can set its own playback
    // without losing it.
    playback = undefined;
    await stopped?.stop();
  }

  return {
    play() {
      void stop();
      playback = startPlayback(options);
      return playback.finished;
    },
    stop,
    setVolume(volume) {
      if (playback) setMediaElementVolume(playback.element, volume, log);
    },
  };
}

type Playback = { element: HTMLAudioElement; finished: Promise<void>; stop(): Promise<void> };

function startPlayback({ url, sinkId, strictSinkId, loop = false, volume }: AudioPlayerOptions): Playback {
  log('play', url.startsWith('blob:') ? '[blob]' : url);
  const element = new Audio();
  element.loop = loop;
  setMediaElementVolume(element, volume, log);
  const { promise: finished, resolve: finish, reject: fail } = Promise.withResolvers<void>();
  const listening = new AbortController();
  const listenOnce = { once: true, signal: listening.signal };
  // Marks a rejection as handled even if the caller ignores `finished`; a caller who waits still
  // gets it.
  finished.catch((error: unknown) => log('error', error));
  let start: Promise<void> | undefined;

  async function load() {
    await applySinkId(element, sinkId, { debug: log, strict: strictSinkId });
    // `stop` may have come while the device was being chosen; loading now would give the stopped
    // element its source back.
    if (listening.signal.aborted) return;
    const begin = () => {
      start = element.play();
      start.catch(fail);
    };
    element.addEventListener('canplaythrough', begin, listenOnce);
    // A looping element fires no `ended`, so there `finished` waits for `stop` or a failure.
    element.addEventListener('ended', () => finish(), listenOnce);
    element.addEventListener('error', () => fail(element.error), listenOnce);
    element.src = url;
    element.load();
  }

  load().catch(fail);
  return {
    element,
    finished,
    async stop() {
      listening.abort();
      // Pausing during a pending `play()` would reject it and, through `fail`, `finished` as well.
      await start?.catch(() => {}); // told to whoever plays
      finish();
      element.addEventListener('play', () => element.pause());
      element.pause();
      element.removeAttribute('src');
      element.load();
    },
  };
}
