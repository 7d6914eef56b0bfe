// Installs what the client needs and this computer lacks. It runs before any package is there, so it imports none.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

import { findChromium } from './chromium.mjs';
import { hasDisplayServer } from './display.mjs';

const root = resolve(fileURLToPath(import.meta.url), '../..');

/** Says in one sentence what the user has to do, and ends. */
function giveUp(sentence) {
  console.error(sentence);
  process.exit(1);
}

function run(command, args, options) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: 'inherit', ...options });
  return !error && status === 0;
}

function requireNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19))
    giveUp(`PeloraDesktop needs Node.js 20.19 or newer; this is ${process.versions.node}.`);
}

function readPackages(path) {
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : {};
}

/** True when each package of the lock file is there in its version. Optional ones depend on the platform. */
function hasPackages() {
  const installed = readPackages(join(root, 'node_modules/.package-lock.json'));
  return Object.entries(readPackages(join(root, 'package-lock.json'))).every(
    ([path, { version, optional, devOptional }]) =>
      !path.includes('node_modules/') || optional || devOptional || installed[path]?.version === version,
  );
}

function installPackages() {
  if (hasPackages()) return;
  console.log('Installing packages …');
  // "ci" takes exactly what the lock file names, but empties the folder first. Neither changes that file.
  const command = existsSync(join(root, 'node_modules')) ? ['install', '--no-save'] : ['ci'];
  if (!run('npm', [...command, '--no-progress', '--loglevel=error'], { shell: process.platform === 'win32' }))
    giveUp('The packages could not be installed: see the lines above, then run "npm install".');
}

const isDebianRoot = () => existsSync('/etc/debian_version') && process.getuid?.() === 0;

/** `tools`: Debian's packages by the program that shows that they are there. */
function installTools(tools) {
  const missing = Object.entries(tools).filter(([, isThere]) => !isThere());
  if (missing.length === 0) return true;
  if (!isDebianRoot()) return false;
  const names = missing.map(([name]) => name);
  console.log(`Installing ${names.join(', ')} …`);
  const options = {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  };
  const install = () => run('apt-get', ['install', '-y', '-q', ...names], options);
  return install() || (run('apt-get', ['update', '-q'], options) && install());
}

/** Debian's packages, each with a character that shows whether any font does its work. */
const FONTS = [
  { name: 'fonts-wqy-microhei', serves: 'Chinese', character: '会' },
  { name: 'fonts-noto-color-emoji', serves: 'emoji', character: '🥳' },
];

/** Where nobody can be asked, as on other systems than Linux, the fonts count as there. */
function hasFontFor(character) {
  const pattern = `:charset=${character.codePointAt(0).toString(16)}`;
  const { status, stdout } = spawnSync('fc-list', [pattern, 'family'], { encoding: 'utf8' });
  return status !== 0 || stdout.trim() !== '';
}

/** The client runs without them too. */
export function installFonts({ hasFont = hasFontFor, install = installTools } = {}) {
  const missing = FONTS.filter(({ character }) => !hasFont(character));
  if (missing.length === 0 || install(Object.fromEntries(missing.map(({ name }) => [name, () => false])))) return;
  const list = (key) => missing.map((font) => font[key]).join(' and ');
  console.log(`No font here shows ${list('serves')}: install ${list('name')}, or the like.`);
}

export const hasUnzip = () => run('unzip', ['-v'], { stdio: 'ignore' });

/** Debian's packages, each with what a test needs it for. */
const TEST_TOOLS = [
  { name: 'xvfb', gives: 'a window', isThere: hasDisplayServer },
  { name: 'dbus', gives: 'a tray', isThere: () => run('dbus-run-session', ['--version'], { stdio: 'ignore' }) },
  { name: 'unzip', gives: 'an unpacker', isThere: hasUnzip },
];

/** Where a tool stays missing, gives the line that says so. */
export function installTestTools({ tools = TEST_TOOLS, install = installTools } = {}) {
  if (install(Object.fromEntries(tools.map(({ name, isThere }) => [name, isThere])))) return undefined;
  const missing = tools.filter(({ isThere }) => !isThere());
  const list = (key, word) => missing.map((tool) => tool[key]).join(word);
  return `The tests that need ${list('gives', ' or ')} were skipped: install ${list('name', ' and ')} to run them.`;
}

export function installMissing() {
  requireNode();
  installPackages();
  const { PELORA_CHROMIUM: wanted } = process.env;
  if (wanted && !findChromium()) giveUp(`The setting PELORA_CHROMIUM names ${wanted}, which is no program here.`);
  if (!installTools({ chromium: () => findChromium() !== undefined }))
    giveUp('PeloraDesktop needs Chromium: install it, or name its program in the setting PELORA_CHROMIUM.');
  installFonts();
}
