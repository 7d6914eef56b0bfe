import { onTestFinished, vi } from 'vitest';

/** `performance.now()` stands still until the test's end, and moves only when told to. Timers go on. */
export function holdClock() {
  let time = performance.now();
  const now = vi.spyOn(performance, 'now').mockImplementation(() => time);
  onTestFinished(() => now.mockRestore());
  return { advance: (ms: number) => void (time += ms) };
}
