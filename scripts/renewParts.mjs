// Puts a new build in the place of the old one. A client that runs reads its files there, and a link that is clicked starts
// the shell, so nothing may ever be missing: neither during a build nor after one that has failed.
import { mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { join } from 'node:path';

/** The folder of a build that is under way is named after its process. */
const DRAFT = /^draft-(\d+)-/;

/** @param {number} id */
function isRunning(id) {
  try {
    return process.kill(id, 0);
  } catch (error) {
    return error.code === 'EPERM'; // somebody else's
  }
}

function removeAbandonedDrafts(folder) {
  for (const name of readdirSync(folder)) {
    const [, id] = DRAFT.exec(name) ?? [];
    if (id !== undefined && !isRunning(Number(id))) rmSync(join(folder, name), { recursive: true, force: true });
  }
}

/** File by file, so that a folder that somebody serves, or has opened, stays the same one. Gives the names of all parts. */
function moveParts(draft, folder) {
  const entries = readdirSync(draft, { withFileTypes: true });
  // Folders come first: the documents beside them name what lies in them.
  for (const entry of entries.toSorted((a, b) => Number(b.isDirectory()) - Number(a.isDirectory()))) {
    const [from, to] = [draft, folder].map((place) => join(place, entry.name));
    if (statSync(to, { throwIfNoEntry: false })?.isDirectory() === !entry.isDirectory())
      rmSync(to, { recursive: true });
    if (!entry.isDirectory()) {
      renameSync(from, to);
      continue;
    }
    mkdirSync(to, { recursive: true });
    const names = moveParts(from, to);
    const outdated = readdirSync(to).filter((name) => !names.includes(name));
    for (const name of outdated) rmSync(join(to, name), { recursive: true, force: true });
  }
  return entries.map(({ name }) => name);
}

/**
 * Like `Promise.all`, but a failure waits for the others: one that still ran would write on into a folder that is gone.
 *
 * @param {Promise<unknown>[]} steps
 */
export async function completeAll(steps) {
  await Promise.allSettled(steps);
  await Promise.all(steps);
}

/**
 * `build` makes files and folders in the folder that it is given, and gives a promise for each of its steps. Once all are
 * complete, what it has made takes its place in `folder`, where everything else stays.
 *
 * @param {string} folder
 * @param {(draft: string) => Promise<unknown>[]} build
 */
export async function renewParts(folder, build) {
  mkdirSync(folder, { recursive: true });
  removeAbandonedDrafts(folder);
  const draft = await mkdtemp(join(folder, `draft-${process.pid}-`));
  try {
    await completeAll(build(draft));
    moveParts(draft, folder);
  } finally {
    await rm(draft, { recursive: true, force: true, maxRetries: 5 });
  }
}
