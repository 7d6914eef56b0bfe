import { cpSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';

// On a full disk the browser tries some ten times to write down what a page stores. Then it throws all of it away,
// whatever was saved before, and a client with no settings, profiles and calls would be left.

const getStorage = (profile: string) => join(profile, 'Default/Local Storage/leveldb');
const getCopy = (profile: string) => join(profile, 'Kept Local Storage');
/** What the disk had no room to bring back. */
const getOwed = (profile: string) => join(profile, 'Owed Local Storage');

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

/** False where the disk has no room for it. Then nothing has changed. */
function replace(target: string, source: string): boolean {
  const draft = `${target}.new`;
  try {
    rmSync(draft, { recursive: true, force: true });
    cpSync(source, draft, { recursive: true });
    rmSync(target, { recursive: true, force: true });
    renameSync(draft, target);
    return true;
  } catch {
    rmSync(draft, { recursive: true, force: true });
    return false;
  }
}

export function keepPageStorage(profile: string): void {
  if (!isEmpty(getStorage(profile))) replace(getCopy(profile), getStorage(profile));
}

/** Before the browser starts. */
export function restorePageStorage(profile: string): void {
  const [storage, copy, owed] = [getStorage(profile), getCopy(profile), getOwed(profile)];
  try {
    // A client that starts like new stores something too, and the next copy would be of that.
    if (isEmpty(storage) && !isEmpty(copy) && isEmpty(owed)) renameSync(copy, owed);
    if (isEmpty(owed) || !replace(storage, owed)) return;
    rmSync(copy, { recursive: true, force: true });
    renameSync(owed, copy);
  } catch {
    // The next start tries again.
  }
}
