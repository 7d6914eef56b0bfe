/*
 * Checks in a real browser page that the countdown to a start changes its text at the right
 * moments and does not render in between.
 */
import { type ProfilerOnRenderCallback, Profiler } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { startTestPage } from '../../testing';
import { ConferenceStartTime } from './conferenceTimes';

test('a countdown is drawn anew by the minute, and in the last one by the second', async () => {
  const { show } = await startTestPage();
  // Timeouts stay real; the interval and the date move by hand.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const onRender = vi.fn<ProfilerOnRenderCallback>();
  // 179.5 s are cut to 2 minutes. After 60 s, 119.5 s are left and read 1m; after 60 s more, 59.5
  // s read 59s.
  show(
    <Profiler id="time" onRender={onRender}>
      <ConferenceStartTime time={Date.now() + 179_500} />
    </Profiler>,
  );
  const reads = (text: string) => expect.element(page.getByText('before the start')).toHaveTextContent(text);

  await reads('2m');
  onRender.mockClear();
  vi.advanceTimersByTime(59_000);
  vi.advanceTimersByTime(1000);
  await reads('1m');
  expect(onRender).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(60_000);
  await reads('59s');
  vi.advanceTimersByTime(1000);
  await reads('58s');
});
