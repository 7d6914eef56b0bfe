import { TimeoutRequester } from '@pelora/timeout-requester';

import { FAILURE_PAUSE } from './audioContext';

type Debug = (message: string, ...values: unknown[]) => void;

export type ApplySinkIdOptions = Debug | { debug: Debug; strict?: boolean };

/**
 * Chooses the output device of a media element, and leaves an element alone that plays there already. Only in strict
 * mode a device that can't be chosen is a failure; otherwise the sound goes on where it was.
 */
export async function applySinkId(
  element: HTMLMediaElement,
  sinkId: string | undefined,
  options: ApplySinkIdOptions,
): Promise<void> {
  const { debug, strict = false } = typeof options === 'function' ? { debug: options } : options;
  const currentSinkId = element.sinkId as string | undefined;
  debug('setSinkId ', typeof currentSinkId, currentSinkId, sinkId);
  if (!sinkId || sinkId === currentSinkId || (!currentSinkId && sinkId === 'default')) return;
  if (typeof element.setSinkId !== 'function') {
    if (strict) throw new DOMException('Audio output selection is not supported', 'NotSupportedError');
    return;
  }
  debug('setSinkId sinkId !!!SET!!!');
  try {
    await element.setSinkId(sinkId);
  } catch (error) {
    debug('setSinkId error', { sinkId, currentSinkId, name: (error as Error).name });
    if (strict) throw error;
  }
}

/** `volume`: 0 to 1. */
export function setMediaElementVolume(element: HTMLMediaElement, volume: number | undefined, debug: Debug): void {
  debug('setVolume ', typeof element.volume, element.volume, volume);
  if (volume === undefined || volume === element.volume) return;
  debug('setVolume volume !!!SET!!!');
  element.volume = volume;
}

/**
 * When the sound output fails, the browser gives up a live stream as a whole, and its picture freezes. `getSinkId`: the wanted
 * output, since another is often chosen just in those seconds. Returns the end of the watch.
 */
export function reloadAfterFailure(
  element: HTMLMediaElement,
  getSinkId: () => string | undefined,
  debug: Debug,
): () => void {
  const pause = new TimeoutRequester();
  const reload = async () => {
    if (!element.srcObject) return;
    // The chosen output may have gone, and a stream that begins on such a one stays silent on every other, too.
    await applySinkId(element, 'default', debug);
    element.load();
    let sinkId: string | undefined;
    while (sinkId !== getSinkId()) {
      sinkId = getSinkId();
      await applySinkId(element, sinkId, debug);
    }
  };
  const onError = () => pause.request(() => void reload(), FAILURE_PAUSE);
  element.addEventListener('error', onError);
  return () => {
    element.removeEventListener('error', onError);
    pause.cancelRequest();
  };
}
