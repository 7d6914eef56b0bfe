/*
 * Turns timer requests into replies that are posted when they fall due. A request goes through
 * handleMessage to arm, which keeps a map for each kind, so a timeout and a throttle may share an
 * id. A message of an unknown type comes back as an error.
 */
import { DEFAULT_TIMER_MS, type TimerReply, type TimerRequest } from './messages';

/** One-shot timers by id. A newer request for an id that is still pending takes its place. */
export class TimerWorker {
  private readonly pending = {
    timeout: new Map<string, ReturnType<typeof setTimeout>>(),
    throttle: new Map<string, ReturnType<typeof setTimeout>>(),
  };

  constructor(private readonly post: (reply: TimerReply) => void) {
    post({ type: 'ready' });
  }

  handleMessage(message: TimerRequest): void {
    if (message.type === 'ready') this.post({ type: 'ready' });
    else if (message.type === 'timeout' || message.type === 'throttle') this.arm(message);
    else this.post({ type: 'error', data: message });
  }

  private arm({ type, id, ms = DEFAULT_TIMER_MS }: Exclude<TimerRequest, { type: 'ready' }>) {
    const timers = this.pending[type];
    clearTimeout(timers.get(id));
    const timer = setTimeout(() => {
      // Goes before the post, so that a request made from within post for the same id would keep
      // its own entry.
      timers.delete(id);
      this.post({ type, id });
    }, ms);
    timers.set(id, timer);
  }
}
