// Checks everything, side by side: lint, format, types, package boundaries and all tests. With --report FILE the test
// runner's own report goes there as JSON.
import { spawn } from 'node:child_process';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

import { installMissing, installTestTools } from './install.mjs';

const root = resolve(fileURLToPath(import.meta.url), '../..');
const tool = (name) => join(root, 'node_modules/.bin', name);
const reportAt = process.argv.indexOf('--report');
const report = reportAt < 0 ? [] : ['--reporter=json', `--outputFile.json=${resolve(process.argv[reportAt + 1])}`];

const CHECKS = {
  lint: [tool('oxlint'), '--deny-warnings'],
  format: [tool('prettier'), '--check', '--cache', '--log-level=warn', '.'],
  types: [tool('tsc')],
  boundaries: [process.execPath, 'scripts/boundaries.mjs'],
  tests: [tool('vitest'), 'run', '--reporter=default', ...report, '--reporter=./scripts/secondTries.mjs'],
};

/** Runs one check. The tests, which take longest, tell how far they are; of the others one hears only what failed. */
function check(name, [command, ...args]) {
  const startedAt = performance.now();
  const child = spawn(command, args, {
    cwd: root,
    shell: process.platform === 'win32',
    stdio: name === 'tests' ? ['ignore', 'inherit', 'inherit'] : ['ignore', 'pipe', 'pipe'],
  });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) stream?.setEncoding('utf8').on('data', (text) => (output += text));
  return new Promise((done) => {
    child.once('error', (error) => (output += error.message));
    child.once('close', (code) => {
      const seconds = ((performance.now() - startedAt) / 1000).toFixed(1);
      const isGood = code === 0;
      if (output && !isGood) console.error(`\n${output.trim()}\n`);
      console.log(`${isGood ? 'ok    ' : 'FAILED'} ${name} (${seconds} s)`);
      done(isGood);
    });
  });
}

installMissing();
const skipped = installTestTools();
const results = await Promise.all(Object.entries(CHECKS).map(([name, command]) => check(name, command)));
if (skipped) console.log(skipped);
process.exitCode = results.every(Boolean) ? 0 : 1;
