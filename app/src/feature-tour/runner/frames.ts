import { noop } from '@pelora/utils';

const FRAME_MS = 1000 / 60;

/**
 * Resolves in the next frame with the time that counts as waited. That is one frame's at most: a page that is hidden, or
 * too busy to draw, would otherwise lose steps whose elements were about to come.
 */
export function nextFrame(signal: AbortSignal): Promise<number> {
  return new Promise((resolve, reject) => {
    const start = performance.now();
    const frame = requestAnimationFrame(() => {
      signal.removeEventListener('abort', abort);
      resolve(Math.min(performance.now() - start, FRAME_MS));
    });
    const abort = () => {
      cancelAnimationFrame(frame);
      reject(new DOMException('Feature tour preparation aborted', 'AbortError'));
    };
    if (signal.aborted) abort();
    else signal.addEventListener('abort', abort);
  });
}

/** Calls `onExpired` once the page has been drawing for `limit` milliseconds. Returns its cancellation. */
export function startCountdown(limit: number, onExpired: () => void): () => void {
  const controller = new AbortController();
  const count = async () => {
    for (let left = limit; left > 0;) left -= await nextFrame(controller.signal);
  };
  count().then(() => controller.signal.aborted || onExpired(), noop);
  return () => controller.abort();
}
