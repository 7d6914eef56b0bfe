import { cpSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';

// On a full disk the browser tries some ten times to write down what a page stores. Then it throws all of it away,
// whatever was saved before, and a client with no settings, profiles and calls would be left. It does the same with a
// storage of which one file is damaged.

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

/** Whether its list of files is there, which `CURRENT` names. */
function hasList(storage: string): boolean {
  try {
    const list = statSync(join(storage, readFileSync(join(storage, 'CURRENT'), 'utf8').trim()));
    return list.isFile() && list.size > 0;
  } catch {
    return false;
  }
}

const listFiles = (folder: string) => readdirSync(folder).filter((name) => /^MANIFEST-|\.(log|ldb)$/.test(name));

/** A file that can't be read is as good as empty: the browser can't read it either. */
function readStored(path: string): Buffer {
  try {
    return readFileSync(path);
  } catch {
    return Buffer.alloc(0);
  }
}

/**
 * The browser only adds to these files, and leaves a finished table (`.ldb`) as it is, so each still begins with what the
 * copy holds. One that is gone may have been tidied away, unless nothing else has changed since.
 */
function isDamaged(storage: string, copy: string): boolean {
  if (!hasList(storage)) return true;
  const copied = listFiles(copy);
  const left = listFiles(storage);
  const files = copied
    .filter((name) => left.includes(name))
    .map((name) => ({ name, kept: readFileSync(join(copy, name)), now: readStored(join(storage, name)) }));
  const isCopyCutShort = files.some(({ name, kept, now }) => name.endsWith('.ldb') && kept.length < now.length);
  if (isCopyCutShort) return false;
  const isUnchanged = files.length === left.length && files.every(({ kept, now }) => kept.length === now.length);
  if (isUnchanged && left.length < copied.length) return true;
  return files.some(({ kept, now }) => !now.subarray(0, kept.length).equals(kept));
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
  const storage = getStorage(profile);
  if (!isEmpty(storage) && hasList(storage)) replace(getCopy(profile), storage);
}

/** Before the browser starts: later the user may have begun anew, and would lose that. */
export function restorePageStorage(profile: string): void {
  const [storage, copy, owed] = [getStorage(profile), getCopy(profile), getOwed(profile)];
  try {
    const hasCopy = !isEmpty(copy) && hasList(copy);
    // A client that starts like new stores something too, and the next copy would be of that.
    if (hasCopy && isEmpty(owed) && (isEmpty(storage) || isDamaged(storage, copy))) renameSync(copy, owed);
    if (isEmpty(owed) || !replace(storage, owed)) return;
    rmSync(copy, { recursive: true, force: true });
    renameSync(owed, copy);
  } catch {
    // The next start tries again.
  }
}
