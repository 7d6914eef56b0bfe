/**
 * Requests to the timer worker and its replies, told apart by their type.
 */
export type TimerKind = 'timeout' | 'throttle';

export type TimerRequest = { type: TimerKind; id: string; ms?: number } | { type: 'ready' };

export type TimerReply = { type: TimerKind; id: string } | { type: 'ready' } | { type: 'error'; data: unknown };

export const DEFAULT_TIMER_MS = 5;
