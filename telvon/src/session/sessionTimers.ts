import { C } from '../constants';
import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import { LONGEST_TIMER } from '../transactions/timers';

type RefreshMethod = 'INVITE' | 'UPDATE';

export type SessionTimersOwner = {
  /** Tells the other side that the call is alive. Its answer comes back through `handleResponse`. */
  refresh(method: RefreshMethod): void;
  /** The other side has not been heard of in time. */
  handleExpired(): void;
};

/** One side refreshes the call at half of its time; the other gives it up shortly before the time is over. */
export class SessionTimers {
  /** Seconds that this side proposes. */
  #defaultExpires: number = C.SESSION_EXPIRES;
  #currentExpires: number | null = null;
  #isRunning = false;
  #isRefresher = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly isEnabled: boolean,
    private readonly refreshMethod: RefreshMethod,
    private readonly owner: SessionTimersOwner,
  ) {}

  /** Header lines of the call's first INVITE. Anything but a number of seconds leaves the usual time. */
  propose(expires: unknown): string[] {
    if (!this.isEnabled) return [];
    if (/^\d+(\.\d+)?$/.test(String(expires))) {
      this.#defaultExpires = Number(expires) >= C.MIN_SESSION_EXPIRES ? Number(expires) : C.SESSION_EXPIRES;
    }
    return [`Session-Expires: ${this.#defaultExpires}`];
  }

  /** Header lines of every later INVITE or UPDATE. */
  offerHeaders(): string[] {
    return this.#isRunning ? [this.#header(this.#isRefresher ? 'uac' : 'uas')] : [];
  }

  /** Takes what a received INVITE or UPDATE asks for, and gives the header lines of its 2xx. */
  handleRequest(request: IncomingRequest): string[] {
    if (!this.isEnabled) return [];
    const refresher = request.session_expires_refresher ?? 'uas';
    this.#start(request.session_expires, refresher === 'uas');
    return [this.#header(refresher)];
  }

  handleResponse(response: IncomingResponse): void {
    if (this.isEnabled) this.#start(response.session_expires, response.session_expires_refresher !== 'uas');
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#isRunning = false;
  }

  #header(refresher: string): string {
    return `Session-Expires: ${this.#currentExpires};refresher=${refresher}`;
  }

  #start(asked: number | undefined, isRefresher: boolean): void {
    const expires = asked && asked >= C.MIN_SESSION_EXPIRES ? asked : this.#defaultExpires;
    this.#currentExpires = expires;
    this.#isRefresher = isRefresher;
    this.#isRunning = true;
    clearTimeout(this.#timer);
    const seconds = isRefresher ? expires / 2 : expires - Math.min(32, expires / 3);
    const handleDue = isRefresher ? () => this.owner.refresh(this.refreshMethod) : () => this.owner.handleExpired();
    this.#timer = setTimeout(handleDue, Math.min(seconds * 1000, LONGEST_TIMER));
  }
}
