/*
 * Tests when clearStaleLock removes a profile's lock together with its socket folder. Each case
 * builds a throwaway profile from symlinks and expects both to be kept or both to be gone.
 */
import { existsSync, lstatSync, mkdirSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, test } from 'vitest';

import { clearStaleLock } from './browserProfile';

/** Above every number that a system gives. */
const NO_PROCESS = 2 ** 30;

const NETWORK_DRIVE = 0x6969;

test.each([
  ['a browser that was killed', `${hostname()}-${NO_PROCESS}`, false],
  ['a running browser', `${hostname()}-${process.pid}`, true],
  ['a browser from before the computer got another name', `earlier-name-${process.pid}`, false],
  ['a browser on another computer', `elsewhere-${NO_PROCESS}`, true, NETWORK_DRIVE],
])('the lock of %s', (_name, owner, isKept, fileSystem?: number) => {
  const folder = mkdtempSync(join(tmpdir(), 'profile-'));
  try {
    const socketFolder = join(folder, 'org.chromium.Chromium.abc');
    mkdirSync(socketFolder);
    symlinkSync(owner, join(folder, 'SingletonLock'));
    symlinkSync(join(socketFolder, 'SingletonSocket'), join(folder, 'SingletonSocket'));
    // Undefined brings in the default parameter, so the case with the earlier name asks for the
    // real file system of the temporary folder.
    clearStaleLock(folder, fileSystem === undefined ? undefined : () => fileSystem);
    // The lock's target is no existing file, so existsSync would follow the link and answer false
    // even while the lock is there.
    const lock = lstatSync(join(folder, 'SingletonLock'), { throwIfNoEntry: false });
    expect([lock !== undefined, existsSync(socketFolder)]).toEqual([isKept, isKept]);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
