import { DEFAULT_TIMER_MS, type TimerKind, type TimerReply, type TimerRequest } from './messages';

type TimerListeners = {
  onError?: (problem: ErrorEvent | TimerReply) => void;
  onTimeout?: (reply: TimerReply) => void;
  onThrottle?: (reply: TimerReply) => void;
  /** May be called twice: the worker announces itself at its start and again when asked. */
  onReady?: (reply: TimerReply) => void;
};

/** The page's side of the timer worker, whose timers keep their pace while the page is hidden. */
export class WorkerTimers {
  private readonly worker: Worker;
  private readonly callbacks = {
    timeout: new Map<string, () => void>(),
    throttle: new Map<string, () => void>(),
  };

  constructor(workerTimersPath: string) {
    this.worker = new Worker(workerTimersPath, { type: 'module' });
  }

  /** Settles once the worker answers or fails. */
  initWorker({ onError, onTimeout, onThrottle, onReady }: TimerListeners = {}): Promise<void> {
    return new Promise((resolve, reject) => {
      this.worker.addEventListener('message', ({ data }: MessageEvent<TimerReply>) => {
        if (data.type === 'ready') {
          onReady?.(data);
          resolve();
        } else if (data.type === 'error') {
          onError?.(data);
          reject(new Error('The timer worker refused a message', { cause: data.data }));
        } else {
          this.run(data.type, data.id);
          (data.type === 'timeout' ? onTimeout : onThrottle)?.(data);
        }
      });
      this.worker.addEventListener('error', (event) => {
        onError?.(event);
        reject(new Error(event.message || 'The timer worker failed', { cause: event.error }));
      });
      this.post({ type: 'ready' });
    });
  }

  /** Replaces a timeout that is pending under this id. */
  postTimeout(id: string, callback: () => void, ms = DEFAULT_TIMER_MS): void {
    this.callbacks.timeout.set(id, callback);
    this.post({ type: 'timeout', id, ms });
  }

  postThrottle(id: string, callback: () => void, ms = DEFAULT_TIMER_MS): void {
    this.callbacks.throttle.set(id, callback);
    this.post({ type: 'throttle', id, ms });
  }

  destroy(): void {
    this.worker.terminate();
    this.callbacks.timeout.clear();
    this.callbacks.throttle.clear();
  }

  private run(kind: TimerKind, id: string) {
    const callback = this.callbacks[kind].get(id);
    this.callbacks[kind].delete(id);
    callback?.();
  }

  private post(request: TimerRequest) {
    // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a worker has none
    this.worker.postMessage(request);
  }
}
