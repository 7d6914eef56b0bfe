import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';

import { onTestFinished } from 'vitest';

/** Stands in for the user's browser and mail program: the program that opens addresses writes its address into a pipe. */
export function createOpener() {
  const folder = mkdtempSync(join(tmpdir(), 'pelora-opener-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const pipe = join(folder, 'address');
  execFileSync('mkfifo', [pipe]);
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\nprintf %s "$1" > '${pipe}'\n`, { mode: 0o755 });
  return { environment: { PATH: [folder, process.env.PATH].join(delimiter) }, opened: () => readFile(pipe, 'utf8') };
}
