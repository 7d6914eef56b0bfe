import { cpSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';

// On a full disk the browser tries some ten times to write down what a page stores. Then it throws all of it away,
// whatever was saved before, and a client with no settings, profiles and calls would be left.

const getStorage = (profile: string) => join(profile, 'Default/Local Storage/leveldb');
const getCopy = (profile: string) => join(profile, 'Kept Local Storage');

/** More than a storage takes in which no page has ever written, in bytes. */
const EMPTY = 200;

function isEmpty(storage: string): boolean {
  try {
    const records = readdirSync(storage).filter((name) => /\.(log|ldb)$/.test(name));
    return records.reduce((size, name) => size + statSync(join(storage, name)).size, 0) < EMPTY;
  } catch {
    return true; // there is none yet
  }
}

/** Gives nothing and changes nothing where the disk has no room for it. */
function replace(target: string, source: string): void {
  const draft = `${target}.new`;
  try {
    rmSync(draft, { recursive: true, force: true });
    cpSync(source, draft, { recursive: true });
    rmSync(target, { recursive: true, force: true });
    renameSync(draft, target);
  } catch {
    rmSync(draft, { recursive: true, force: true });
  }
}

export function keepPageStorage(profile: string): void {
  if (!isEmpty(getStorage(profile))) replace(getCopy(profile), getStorage(profile));
}

/** Before the browser starts. */
export function restorePageStorage(profile: string): void {
  if (isEmpty(getStorage(profile)) && !isEmpty(getCopy(profile))) replace(getStorage(profile), getCopy(profile));
}
