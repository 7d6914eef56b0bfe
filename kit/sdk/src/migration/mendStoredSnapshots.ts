import { createDebugLogger } from '@pelora/features';

import { STORAGE_SCHEMAS } from '../preferences/catalogue';
import { decodeLegacyValue } from '../preferences/decodeLegacyValue';
import { isPlainObject } from '../preferences/fields';
import { parseJson } from '../storage/storageKeys';

/** Those whose reading fails when they are damaged, and with it every start of the client. */
const SNAPSHOT_IDS = [
  'appSettings',
  'connectionSettings',
  'dailerData',
  'notifications',
  'hardwareNotification',
] as const;
type SnapshotId = (typeof SNAPSHOT_IDS)[number];

const debug = createDebugLogger('storage');

/**
 * Takes out of each stored snapshot what can't be read, one call of the history say, and keeps the rest. The damaged text
 * stays beside it under "damaged:".
 */
export function mendStoredSnapshots(storage: Storage = localStorage): void {
  for (const id of SNAPSHOT_IDS) {
    const [key = ''] = STORAGE_SCHEMAS.desktop[id].legacyKeys;
    const text = storage.getItem(key);
    const value = parseJson(text);
    if (text === null || (value !== undefined && decodeLegacyValue('desktop', id, value).status === 'valid')) continue;
    const sound = keepSound(id, value);
    debug('a stored snapshot was damaged', { key, isPartlyKept: sound !== undefined });
    storage.removeItem(key);
    try {
      if (sound) storage.setItem(key, JSON.stringify(sound));
      // Earlier versions have left passwords in it.
      if (!text.includes('enteredPassword')) storage.setItem(`damaged:${key}`, text);
    } catch (error) {
      debug('no room for a damaged snapshot', error);
    }
  }
}

/** Nothing when nothing is sound. */
function keepSound(id: SnapshotId, value: unknown): object | undefined {
  if (!isPlainObject(value)) return undefined;
  for (;;) {
    const result = decodeLegacyValue('desktop', id, value);
    if (result.status === 'valid') return value;
    // One at a time: the next may have stood in the same record.
    if (!removeFault(value, result.issues[0]?.path ?? '')) return undefined;
  }
}

/** Removes what stands at the path or, where something is missing there, the record that lacks it. */
function removeFault(root: object, path: string): boolean {
  let holder: object | undefined;
  let lastName = '';
  let place: unknown = root;
  for (const name of path.match(/[^$.[\]]+/g) ?? []) {
    if (typeof place !== 'object' || place === null || !Object.hasOwn(place, name)) break;
    holder = place;
    lastName = name;
    place = Reflect.get(place, name);
  }
  return holder !== undefined && Reflect.deleteProperty(holder, lastName);
}
