/*
 * Finds out which system the shell runs on, once, when the module is loaded. `resolveOsInfo` works
 * only on the facts it is given, and `osInfo` is its result for the running system.
 */
import { readFileSync } from 'node:fs';
import { release } from 'node:os';

/** What the shell does differently on one system or another. */
export interface OsInfo {
  readonly isMac: boolean;
  readonly isLinux: boolean;
  readonly isWin: boolean;
  readonly isWindows7: boolean;
  readonly isAltLinux10: boolean;
}

interface SystemFacts {
  platform: NodeJS.Platform;
  release: string;
  /** Text of /etc/os-release, on Linux. */
  description: string;
}

export function resolveOsInfo({ platform, release, description }: SystemFacts): OsInfo {
  const isLinux = platform === 'linux';
  const isWin = platform === 'win32';
  // Values may stand in double quotes or bare. Lines without a key and an equals sign, such as
  // remarks, are passed over.
  const fields = new Map(
    [...description.matchAll(/^(\w+)=(?:"(.*)"|(.*?))\s*$/gm)].map(([, key, quoted, plain]) => [key, quoted ?? plain]),
  );
  // A Linux kernel can be 6.1 too, so the release counts as Windows 7 only together with `isWin`.
  return {
    isMac: platform === 'darwin',
    isLinux,
    isWin,
    isWindows7: isWin && release.startsWith('6.1.'),
    isAltLinux10: isLinux && fields.get('ID') === 'altlinux' && /^10(\.|$)/.test(fields.get('VERSION_ID') ?? ''),
  };
}

function readDescription(): string {
  try {
    return readFileSync('/etc/os-release', 'utf8');
  } catch {
    // Without a readable file there are no fields, so `isAltLinux10` is false and loading goes on.
    return '';
  }
}

export const osInfo = resolveOsInfo({ platform: process.platform, release: release(), description: readDescription() });
