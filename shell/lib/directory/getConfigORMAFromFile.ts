import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

import type { DirectoryConfiguration } from '@pelora/shell-bridge';

import type { ShellLog } from '../../utils/shellLog';

/** What the directory system ORMA left in the user's home folder. Nothing where it isn't installed. */
export async function getConfigORMAFromFile(
  log: Pick<ShellLog, 'warn'>,
  homeFolder = homedir(),
): Promise<DirectoryConfiguration | undefined> {
  const read = (name: string) => readFileSync(join(homeFolder, '.qdl', name), 'utf8');
  let texts: [string, string];
  try {
    texts = [read('vcs_selection.xml'), read('vcs_address_book.xml')];
  } catch (error) {
    log.warn(`failed to read ORMA config: ${error instanceof Error ? error.message : String(error)}`);
    return undefined;
  }
  // Few have it, and its reader would delay everybody's first window.
  const { getConfigORMA } = await import('./getConfigORMA');
  return getConfigORMA(...texts);
}
