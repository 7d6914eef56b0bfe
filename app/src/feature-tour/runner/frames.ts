import { noop } from '@pelora/utils';

const FRAME_MS = 1000 / 60;

/** A page that is never idle counts all the same. */
const IDLE_TIMEOUT = 500;

/**
 * Resolves in the next frame, once the page has nothing left to do, with the time that counts as waited. That is one
 * frame's at most: a page that is hidden, or too busy, would otherwise lose steps whose elements were about to come. A slow
 * computer spreads the drawing of one panel over many frames.
 */
export function nextFrame(signal: AbortSignal): Promise<number> {
  return new Promise((resolve, reject) => {
    const start = performance.now();
    let idle: number | undefined;
    const finish = () => {
      signal.removeEventListener('abort', abort);
      resolve(Math.min(performance.now() - start, FRAME_MS));
    };
    const frame = requestAnimationFrame(() => {
      idle = requestIdleCallback(finish, { timeout: IDLE_TIMEOUT });
    });
    const abort = () => {
      cancelAnimationFrame(frame);
      if (idle !== undefined) cancelIdleCallback(idle);
      reject(new DOMException('Feature tour preparation aborted', 'AbortError'));
    };
    if (signal.aborted) abort();
    else signal.addEventListener('abort', abort);
  });
}

/** Calls `onExpired` once the page has been drawing, and idle in between, for `limit` milliseconds. Returns its cancellation. */
export function startCountdown(limit: number, onExpired: () => void): () => void {
  const controller = new AbortController();
  const count = async () => {
    for (let left = limit; left > 0;) left -= await nextFrame(controller.signal);
  };
  count().then(() => controller.signal.aborted || onExpired(), noop);
  return () => controller.abort();
}
