/*
 * Hands both installers their checks and their install step as arguments, so no package manager
 * runs and this computer's fonts and tools don't matter.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { installFonts, installTestTools } from './install.mjs';

afterEach(() => void vi.restoreAllMocks());

test.each([
  { shown: '会🥳', canInstall: true, installed: [], said: [] },
  { shown: '会', canInstall: true, installed: ['fonts-noto-color-emoji'], said: [] },
  {
    shown: '',
    canInstall: false,
    installed: [],
    said: ['No font here shows Chinese and emoji: install fonts-wqy-microhei and fonts-noto-color-emoji, or the like.'],
  },
])('with fonts for "$shown", what is missing is installed or named', ({ shown, canInstall, installed, said }) => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const names: string[] = [];
  installFonts({
    hasFont: (character: string) => shown.includes(character),
    install(tools: object) {
      // With both characters shown, installFonts returns before this call; where installing fails,
      // no name is noted and the sentence is logged instead.
      if (canInstall) names.push(...Object.keys(tools));
      return canInstall;
    },
  });
  expect([names, log.mock.calls.flat()]).toEqual([installed, said]);
});

test('tools of the tests that stay missing are named in one line', () => {
  const tools = [
    { name: 'xvfb', gives: 'a window', isThere: () => false },
    { name: 'dbus', gives: 'a tray', isThere: () => true },
    { name: 'unzip', gives: 'an unpacker', isThere: () => false },
  ];
  // The answer of `install` decides alone: true gives no line, although two tools still report
  // missing.
  expect(installTestTools({ tools, install: () => true })).toBeUndefined();
  // dbus is there, so it drops out of both lists.
  expect(installTestTools({ tools, install: () => false })).toBe(
    'The tests that need a window or an unpacker were skipped: install xvfb and unzip to run them.',
  );
});
