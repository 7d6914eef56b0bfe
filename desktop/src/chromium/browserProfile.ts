import { mkdirSync, readFileSync, readlinkSync, rmSync, statfsSync, writeFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { basename, dirname, join } from 'node:path';

/** What a browser offers its user and a client must not: above all to keep the password of a sign-in. */
const PREFERENCES = {
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  // To the browser every conferencing server is a third party, whose cookies it would keep back.
  profile: { password_manager_enabled: false, cookie_controls_mode: 0 },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  // Else a certificate error makes it ask a server of its own whether the network wants a login.
  alternate_error_pages: { enabled: false },
  translate: { enabled: false },
  // The desktop draws the window's frame, as it does for other programs.
  browser: { custom_chrome_frame: false },
};

/** What only one computer at a time can have mounted, by the system's numbers. Of shared ones there are too many to list. */
const OWN_FILE_SYSTEMS = {
  ext: 0xef53,
  btrfs: 0x9123683e,
  xfs: 0x58465342,
  f2fs: 0xf2f52010,
  zfs: 0x2fc12fc1,
  bcachefs: 0xca451a4e,
  ecryptfs: 0xf15f,
  overlayfs: 0x794c7630,
  tmpfs: 0x01021994,
};

interface StoredPreferences {
  profile?: { content_settings?: { exceptions?: { ssl_cert_decisions?: unknown } } };
}

/**
 * Where a crash leaves a piece of the page's memory, secrets among it. By itself the browser would take the folder of the
 * user's own Chromium.
 */
export const getCrashFolder = (profile: string): string => join(profile, 'Crash Reports');

export function removeCrashReports(profile: string): void {
  rmSync(getCrashFolder(profile), { recursive: true, force: true });
}

/**
 * Gives a new profile its settings. One that exists is the browser's own, but for the certificates that were accepted
 * in the last run: the browser would trust them for a week, whether the user still does or not.
 */
export function prepareProfile(folder: string): void {
  clearStaleLock(folder);
  removeCrashReports(folder);
  const path = join(folder, 'Default/Preferences');
  const stored = readPreferences(path);
  const exceptions = stored?.profile?.content_settings?.exceptions;
  if (stored && Object.keys(exceptions?.ssl_cert_decisions ?? {}).length === 0) return;
  delete exceptions?.ssl_cert_decisions;
  mkdirSync(join(folder, 'Default'), { recursive: true, mode: 0o700 });
  writeFileSync(path, JSON.stringify(stored ?? PREFERENCES), { mode: 0o600 });
}

function readPreferences(path: string): StoredPreferences | undefined {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as StoredPreferences;
  } catch {
    return undefined; // the browser would begin anew too
  }
}

/**
 * A browser that was killed leaves its lock on the profile, and a folder among the temporary files. Nothing is touched
 * while the browser that the lock names still runs, or may run on another computer. On a disk of its own, another name is
 * this computer's earlier one, or came with a copy.
 */
export function clearStaleLock(profile: string, findFileSystem = (path: string) => statfsSync(path).type): void {
  const owner = readLink(join(profile, 'SingletonLock'));
  if (!owner) return;
  const separator = owner.lastIndexOf('-');
  const mayRun =
    owner.slice(0, separator) === hostname()
      ? isRunning(Number(owner.slice(separator + 1)))
      : !Object.values(OWN_FILE_SYSTEMS).includes(findFileSystem(profile));
  if (mayRun) return;
  const socketFolder = dirname(readLink(join(profile, 'SingletonSocket')) ?? '');
  if (basename(socketFolder).startsWith('org.chromium.')) rmSync(socketFolder, { recursive: true, force: true });
  for (const name of ['SingletonSocket', 'SingletonCookie', 'SingletonLock'])
    rmSync(join(profile, name), { force: true });
}

function readLink(path: string): string | undefined {
  try {
    return readlinkSync(path);
  } catch {
    return undefined;
  }
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}
