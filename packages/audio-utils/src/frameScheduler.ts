const TIMER_FRAME_INTERVAL = 1000 / 60;

export type FrameScheduler = {
  requestAnimationFrame(callback: FrameRequestCallback): number;
  cancelAnimationFrame(handle: number): void;
  /** `restart` is called, once, when the frame of this handle would not come because the page has been hidden. */
  whenRestarted(handle: number, restart: () => void): void;
  offRestart(handle: number): void;
};

/**
 * Animation frames that, without background throttling, keep coming while the page is hidden: then a timer makes them.
 */
export function createFrameScheduler(backgroundThrottling = true): FrameScheduler {
  const cancels = new Map<number, () => void>();
  const restarts = new Map<number, () => void>();
  let lastHandle = 0;

  /** One handle for both kinds of frames, since a number of the timer's own could be another loop's native frame. */
  function request(callback: FrameRequestCallback, start: (run: FrameRequestCallback) => () => void): number {
    lastHandle += 1;
    const handle = lastHandle;
    const run = (time: number) => {
      offRestart(handle);
      if (cancels.delete(handle)) callback(time);
    };
    cancels.set(handle, start(run));
    return handle;
  }

  const requestTimerFrame = createTimerFrames();

  function requestNativeFrame(run: FrameRequestCallback) {
    const nativeHandle = requestAnimationFrame(run);
    return () => cancelAnimationFrame(nativeHandle);
  }

  function restartWhenHidden() {
    if (document.visibilityState !== 'hidden') return;
    const pending = [...restarts.values()];
    restarts.clear();
    document.removeEventListener('visibilitychange', restartWhenHidden);
    for (const restart of pending) restart();
  }

  function offRestart(handle: number) {
    if (restarts.delete(handle) && restarts.size === 0)
      document.removeEventListener('visibilitychange', restartWhenHidden);
  }

  return {
    requestAnimationFrame(callback) {
      const isNative = backgroundThrottling || document.visibilityState === 'visible';
      return request(callback, isNative ? requestNativeFrame : requestTimerFrame);
    },
    cancelAnimationFrame(handle) {
      cancels.get(handle)?.();
      cancels.delete(handle);
    },
    whenRestarted(handle, restart) {
      if (backgroundThrottling) return;
      restarts.set(handle, restart);
      document.addEventListener('visibilitychange', restartWhenHidden);
    },
    offRestart,
  };
}

/** Frames from a timer, 60 a second; those asked for before it fires come together. */
function createTimerFrames() {
  let queue: FrameRequestCallback[] = [];
  let frameTime = 0;

  function fire() {
    const callbacks = queue;
    const time = frameTime;
    queue = [];
    for (const callback of callbacks) {
      try {
        callback(time);
      } catch (error) {
        setTimeout(() => {
          throw error;
        });
      }
    }
  }

  return (run: FrameRequestCallback) => {
    if (queue.length === 0) {
      const now = performance.now();
      const delay = Math.max(0, TIMER_FRAME_INTERVAL - (now - frameTime));
      frameTime = now + delay;
      setTimeout(fire, Math.round(delay));
    }
    queue.push(run);
    return () => {};
  };
}
