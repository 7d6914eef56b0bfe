const T1 = 500;
const T2 = 4000;
const T4 = 5000;

/**
 * Milliseconds. The socket loses nothing on its way, so nothing is sent twice, and the states that wait for repetitions
 * end at once.
 */
export const Timers = {
  T1,
  T2,
  T4,
  TIMER_B: 64 * T1,
  TIMER_D: 0,
  TIMER_F: 64 * T1,
  TIMER_H: 64 * T1,
  TIMER_I: 0,
  TIMER_J: 0,
  TIMER_K: 0,
  TIMER_L: 64 * T1,
  TIMER_M: 64 * T1,
  PROVISIONAL_RESPONSE_INTERVAL: 60_000,
} as const;

/** In ms. A timer set for longer would go off at once. */
export const LONGEST_TIMER = 2 ** 31 - 1;

export type Timer = ReturnType<typeof setTimeout> | undefined;
