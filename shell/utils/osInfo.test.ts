/*
 * Checks which flags `resolveOsInfo` sets for given system facts, without asking the computer that
 * runs the test.
 */
import { expect, test } from 'vitest';

import { type OsInfo, resolveOsInfo } from './osInfo';

/**
 * Has a remark and unquoted values. The cases below swap its 10 for a quoted "10.2", which still
 * counts, and for 101, which must not.
 */
const ALT = 'NAME="ALT Workstation"\nID=altlinux\n# a remark\nVERSION_ID=10\n';

test.each<[NodeJS.Platform, string, string, (keyof OsInfo)[]]>([
  ['darwin', '24.1.0', '', ['isMac']],
  ['win32', '6.1.7601', '', ['isWin', 'isWindows7']],
  ['win32', '10.0.19045', '', ['isWin']],
  ['linux', '6.1.0', 'ID=debian\nVERSION_ID="10"\n', ['isLinux']],
  ['linux', '6.1.0', ALT, ['isLinux', 'isAltLinux10']],
  ['linux', '6.1.0', ALT.replace('10', '"10.2"'), ['isLinux', 'isAltLinux10']],
  ['linux', '6.1.0', ALT.replace('10', '101'), ['isLinux']],
])('on %s %s', (platform, release, description, expected) => {
  const info = resolveOsInfo({ platform, release, description });
  expect(Object.entries(info).flatMap(([name, isSo]) => (isSo ? [name] : []))).toEqual(expected);
});
