/*
 * Checks that name patterns switch debug channels on and off, and that each channel writes to its
 * own console method.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { createDebugChannel, disableDebugChannels, enableDebugChannels } from './debugChannel';

afterEach(() => {
  disableDebugChannels();
  vi.restoreAllMocks();
});

test('channels are switched by pattern, also after their creation, and write to their own stream', () => {
  const info = vi.spyOn(console, 'info').mockReturnValue();
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const channel = createDebugChannel('Telvon:Dialog');
  const warnings = createDebugChannel('Telvon:WARN', 'warn').extend('Dialog');
  const noisy = createDebugChannel('Telvon:Transport');
  // Set after the channels were created, and the exclusion wins over the `*` that also matches.
  enableDebugChannels('Telvon:*,-Telvon:Transport');
  expect([channel, warnings, noisy].map(({ namespace, enabled }) => [namespace, enabled])).toEqual([
    ['Telvon:Dialog', true],
    ['Telvon:WARN:Dialog', true],
    ['Telvon:Transport', false],
  ]);

  channel('created for %s', 'alice');
  warnings('failed: %o', { status: 488 });
  noisy('received');
  disableDebugChannels();
  channel('ended');
  // "ended" is absent, as the channels were off by then. `%s` is left for the console to fill in,
  // while `%o` is already expanded.
  expect(info.mock.calls).toEqual([[expect.stringContaining('created for %s'), 'alice']]);
  expect(warn.mock.calls).toEqual([[expect.stringContaining('failed: { status: 488 }')]]);
});
