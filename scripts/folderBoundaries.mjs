// The folders of app/src stand in one order. ARCHITECTURE.md tells what is in them, row by row.
import { dirname, relative, resolve, sep } from 'node:path';

/** A folder imports only from those before it, be it a type. Tests may import from all but the root. */
const ORDER = `
  test-ids shared navigation
  layout notifications feature-tour release-notes
  server-features connection-profiles first-run media-devices settings
  participants invitations user-profile user-status
  connection call-media statistics
  live-conference streams remote-browser chat
  in-call device-settings sharing reactions word-request whiteboard
  calls contacts call-switch call-history dialing
  conference-form conference-settings home command-palette
  root application testing
`.match(/\S+/g);

const IMPORT = /\b(?:from|import(\()?)\s*['"](\.[^'"\n]*)['"]/g;

/** `sources`: the text of each file below `folder`, by its path. Gives one sentence for each breach. */
export function findFolderBreaches(folder, sources) {
  const breaches = new Set();
  const segmentsOf = (path) => relative(folder, path).split(sep);

  for (const [path, text] of sources) {
    const segments = segmentsOf(path);
    const [from] = segments;
    if (segments.length === 1) continue;
    const place = ORDER.indexOf(from);
    if (place < 0) {
      breaches.add(`app/src/${from} has no place among the folders: add it to ORDER in scripts/folderBoundaries.mjs`);
      continue;
    }
    const isTest = /\.test\.tsx?$/.test(path) || segments.includes('testing');

    for (const [, isLate, specifier] of text.matchAll(IMPORT)) {
      const refuse = (why) => breaches.add(`app/src/${segments.join('/')} ${why}: ${specifier}`);
      const [to, ...rest] = segmentsOf(resolve(dirname(path), specifier));
      if (to === from || to === '..') continue;

      const door = rest.join('/') || 'index';
      if (door !== 'index' && !(isLate && door === 'late')) refuse(`enters ${to} past its index.ts`);
      if (ORDER.indexOf(to) > place && (!isTest || to === 'root')) refuse(`imports ${to}, which comes after ${from}`);
    }
  }
  return [...breaches];
}
