// The rules among the folders of app/src. Every folder that is neither ground nor top is a feature.
import { dirname, relative, resolve, sep } from 'node:path';

const GROUND = new Set(['shared', 'navigation', 'test-ids']);
const TOP = new Set(['root', 'application', 'testing']);

const STATIC_IMPORT = /\b(?:import|export)\s+(type\s+)?(?:[^'";=()]*?\bfrom\s*)?['"](\.[^'"\n]*)['"]/g;
const LATE_IMPORT = /\bimport\s*\(\s*['"](\.[^'"\n]*)['"]/g;

function importsOf(text) {
  return [
    ...[...text.matchAll(STATIC_IMPORT)].map(([, type, specifier]) => ({ specifier, isType: Boolean(type) })),
    ...[...text.matchAll(LATE_IMPORT)].map(([, specifier]) => ({ specifier, isLate: true })),
  ];
}

/** Each circle once, as the names along it. `next` holds the neighbours of each name. */
export function findCircles(next) {
  const circles = [];
  const done = new Set();
  function visit(name, road) {
    if (road.includes(name)) circles.push([...road.slice(road.indexOf(name)), name]);
    if (road.includes(name) || done.has(name)) return;
    for (const neighbour of next.get(name) ?? []) visit(neighbour, [...road, name]);
    done.add(name);
  }
  for (const name of next.keys()) visit(name, []);
  return circles;
}

/** `sources`: the text of each file below `folder`, by its path. Gives one sentence for each breach. */
export function findFolderBreaches(folder, sources) {
  const breaches = [];
  /** For each folder those that it needs when it runs, each with a file that shows it. */
  const needs = new Map();
  const segmentsOf = (path) => relative(folder, path).split(sep);

  for (const [path, text] of sources) {
    const segments = segmentsOf(path);
    const [from] = segments;
    if (segments.length === 1) continue;
    const file = segments.join('/');
    const isTest = /\.test\.tsx?$/.test(file) || segments.includes('testing');

    for (const { specifier, isType, isLate } of importsOf(text)) {
      const refuse = (why) => breaches.push(`app/src/${file} ${why}: ${specifier}`);
      const [to, ...rest] = segmentsOf(resolve(dirname(path), specifier));
      if (to === from || to === '..') continue;

      const door = rest.join('/') || 'index';
      if (door !== 'index' && !(isLate && door === 'late')) refuse(`enters ${to} past its index.ts`);
      if (to === 'root' && !TOP.has(from)) refuse('imports the root, which only application and testing may');
      if (to === 'testing' && !isTest) refuse('imports testing, which only tests may');
      if (isType || isTest) continue;
      if (GROUND.has(from) && !GROUND.has(to)) refuse(`is ground, and imports ${to}`);
      if (!needs.has(from)) needs.set(from, new Map());
      needs.get(from).set(to, file);
    }
  }

  for (const circle of findCircles(new Map([...needs].map(([name, others]) => [name, [...others.keys()]])))) {
    const [last, first] = circle.slice(-2);
    breaches.push(`app/src/${needs.get(last).get(first)} closes a circle: ${circle.join(' > ')}`);
  }
  return breaches;
}
