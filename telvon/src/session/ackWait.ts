import { Timers } from '../transactions/timers';

type Timer = ReturnType<typeof setTimeout>;

/** The 2xx to an INVITE can get lost on its way over several servers. It is sent again until the ACK comes. */
export class AckWait {
  #repeatTimer: Timer | undefined;
  #endTimer: Timer | undefined;

  start(repeat: () => void, giveUp: () => void): void {
    this.stop();
    const repeatAfter = (delay: number) => {
      this.#repeatTimer = setTimeout(() => {
        repeat();
        repeatAfter(Math.min(delay * 2, Timers.T2));
      }, delay);
    };
    repeatAfter(Timers.T1);
    this.#endTimer = setTimeout(() => {
      this.stop();
      giveUp();
    }, Timers.TIMER_H);
  }

  stop(): void {
    clearTimeout(this.#repeatTimer);
    clearTimeout(this.#endTimer);
  }
}
