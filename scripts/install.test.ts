import { afterEach, expect, test, vi } from 'vitest';

import { installFonts } from './install.mjs';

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
      if (canInstall) names.push(...Object.keys(tools));
      return canInstall;
    },
  });
  expect([names, log.mock.calls.flat()]).toEqual([installed, said]);
});
