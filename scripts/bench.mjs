// Runs the measurements of bench/, or those named: npm run bench -- coldStart
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';

import { installMissing, installTestTools } from './install.mjs';

// Both run before build.mjs is loaded. A static import of it would be evaluated ahead of these
// calls, hence the `await import`.
installMissing();
installTestTools();
const { buildClient, buildProgram, root, clientFolder } = await import('./build.mjs');

const ENDING = '.bench.ts';
const all = readdirSync(join(root, 'bench/src'))
  .filter((file) => file.endsWith(ENDING))
  .map((file) => file.slice(0, -ENDING.length));
const wanted = process.argv.slice(2);
const unknown = wanted.filter((name) => !all.includes(name));
// Names are checked before the client is built, so a typing error ends the run at once.
if (unknown.length > 0) {
  console.error(`No measurement is called ${unknown.join(', ')}. There are: ${all.join(', ')}.`);
  process.exit(1);
}

process.chdir(root);
await buildClient();
for (const name of wanted.length > 0 ? wanted : all) {
  console.log(`\n${name}`);
  const folder = join(clientFolder, 'bench', name);
  await buildProgram(folder, 'bench', `src/${name}${ENDING}`);
  const { run } = await import(pathToFileURL(join(folder, 'main.mjs')).href);
  for (const { label, value, unit, target } of await run()) {
    // Written as a negation so that NaN counts as a miss too; `value > target` would let it pass.
    const isMissed = target !== undefined && !(value <= target);
    const verdict = target === undefined ? '' : `  (${isMissed ? 'MISSES' : 'keeps'} ${target} ${unit})`;
    console.log(`  ${label.padEnd(40)} ${value.toFixed(unit === 'ms' ? 0 : 2).padStart(8)} ${unit}${verdict}`);
    // Sets the code without leaving, so the remaining measurements still run and print.
    if (isMissed) process.exitCode = 1;
  }
}
