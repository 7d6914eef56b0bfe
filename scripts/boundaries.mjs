// Refuses three things: an import that the importing package doesn't declare, an import past a package's front door,
// and a circle among the packages' declarations. The folders of app/src have rules of their own.
import { readdirSync, readFileSync } from 'node:fs';
import { builtinModules } from 'node:module';
import { dirname, join, relative, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';

import { findFolderBreaches } from './folderBoundaries.mjs';

/**
 * Works on text, not on parsed code. The second group is the specifier, and `\1` asks for the same
 * quote at its end. It finds `from 'x'`, `import 'x'`, `import('x')` and `new URL('x'`.
 */
const IMPORT = /(?:\bfrom\s*|\bimport\s*\(?\s*|\bnew URL\(\s*)(['"])([^'"\n]+)\1/g;

export function filesBelow(folder) {
  return readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
    if (['node_modules', 'dist', '.git'].includes(entry.name)) return [];
    const path = join(folder, entry.name);
    return entry.isDirectory() ? filesBelow(path) : [path];
  });
}

const isSource = (path) => /\.(tsx?|mjs)$/.test(path);
/**
 * Empties lines that begin with `//` or `*`, so that an import quoted in such a comment isn't
 * taken for a real one. A comment behind code on the same line stays.
 */
const readCode = (path) => readFileSync(path, 'utf8').replaceAll(/^\s*(\/\/|\*).*$/gm, '');

/** Name of the package in an import: "@a/b/c" gives "@a/b", "c/d" gives "c". */
function packageOf(specifier) {
  return specifier
    .split('/')
    .slice(0, specifier.startsWith('@') ? 2 : 1)
    .join('/');
}

/** Each circle once, as the names along it. `next` holds the neighbours of each name. */
function findCircles(next) {
  const circles = [];
  const done = new Set();
  // `road` is the way from the start to `name`. Meeting a name that is on it closes a circle: with
  // a > b > a the road is [a, b], and the circle is a, b, a. `done` keeps later starts from
  // walking the same names again. A dependency without an entry in `next` ends the way.
  function visit(name, road) {
    if (road.includes(name)) circles.push([...road.slice(road.indexOf(name)), name]);
    if (road.includes(name) || done.has(name)) return;
    for (const neighbour of next.get(name) ?? []) visit(neighbour, [...road, name]);
    done.add(name);
  }
  for (const name of next.keys()) visit(name, []);
  return circles;
}

/** Every breach below `root`, one sentence each. */
export function findBreaches(root) {
  const files = filesBelow(root);
  const rootManifest = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  const packages = files
    .filter((path) => path.endsWith(`${sep}package.json`) && dirname(path) !== root)
    .map((path) => ({ folder: dirname(path), manifest: JSON.parse(readFileSync(path, 'utf8')) }));
  const ours = new Map(packages.map((entry) => [entry.manifest.name, entry]));
  const breaches = [];

  for (const { folder, manifest } of packages) {
    // The package's own name is included, so it may import itself by name.
    const declared = new Set([
      manifest.name,
      ...Object.keys(manifest.dependencies ?? {}),
      ...Object.keys(manifest.devDependencies ?? {}),
    ]);
    for (const path of files) {
      if (!path.startsWith(folder + sep) || !isSource(path)) continue;
      for (const [, , found] of readCode(path).matchAll(IMPORT)) {
        // Drops a query, so that `a/x.css?inline` is checked as `a/x.css`.
        const specifier = found.replace(/\?.*$/, '');
        const where = relative(root, path);
        if (specifier.startsWith('.')) {
          const target = resolve(dirname(path), specifier);
          // The separator matters: without it `/app2` would count as lying inside `/app`. The
          // root's scripts folder is open to every package.
          const isOutside = target !== folder && !target.startsWith(folder + sep);
          if (isOutside && !target.startsWith(join(root, 'scripts') + sep))
            breaches.push(`${where} reaches past its own package: ${specifier}`);
          continue;
        }
        if (/^(node|data|https?|virtual|blob):/.test(specifier) || builtinModules.includes(specifier)) continue;
        // Passes over what can't be a package name here, such as a path from `/` or a name with
        // `#`.
        if (!/^[@a-z]/.test(specifier)) continue;
        const name = packageOf(specifier);
        // The test runner and the build tools are declared once, at the root.
        if (!declared.has(name) && (ours.has(name) || !rootManifest.devDependencies?.[name]))
          breaches.push(`${where} imports ${name}, which ${manifest.name} doesn't declare`);
        const doors = ours.get(name)?.manifest.exports;
        // Turns the specifier into a key of `exports`: `a/src/inner` gives `./src/inner`, plain
        // `a` gives `.`. A string in `exports` opens `.` alone, an object opens its keys, and a
        // package without `exports` isn't checked.
        const door = `.${specifier.slice(name.length)}`;
        if (doors && (typeof doors === 'string' ? door !== '.' : !(door in doors)))
          breaches.push(`${where} goes past the front door of ${name}: ${specifier}`);
      }
    }
  }

  // Only `dependencies` count for circles, so a circle that needs a `devDependencies` entry isn't
  // reported.
  const declarations = [...ours].map(([name, { manifest }]) => [name, Object.keys(manifest.dependencies ?? {})]);
  for (const circle of findCircles(new Map(declarations))) breaches.push(`circle: ${circle.join(' > ')}`);

  const appFolder = join(root, 'app/src');
  const appFiles = files.filter((path) => path.startsWith(appFolder + sep) && isSource(path));
  return [...breaches, ...findFolderBreaches(appFolder, new Map(appFiles.map((path) => [path, readCode(path)])))];
}

// True only when the script is started directly, so a test can import `findBreaches` without
// checking the real repository.
if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const breaches = findBreaches(resolve(dirname(fileURLToPath(import.meta.url)), '..'));
  for (const breach of breaches) console.error(breach);
  process.exitCode = breaches.length ? 1 : 0;
}
