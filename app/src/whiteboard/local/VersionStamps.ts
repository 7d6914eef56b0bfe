import { whiteboardLogger } from '../logger';
import { readJson, type WhiteboardStorageKeys } from './localEntries';

type StampKey = (typeof WhiteboardStorageKeys)['VERSION_DATA_STATE' | 'VERSION_FILES'];

/** The times of the last saves, by which windows of one origin learn of each other's. */
export class VersionStamps {
  readonly #known = new Map<StampKey, number>();

  hasNewerBrowserState(key: StampKey): boolean {
    return readStamp(key) > (this.#known.get(key) ?? -1);
  }

  /** What is stored now has been read. */
  acknowledge(key: StampKey): void {
    this.#known.set(key, readStamp(key));
  }

  update(key: StampKey): void {
    const now = Date.now();
    try {
      localStorage.setItem(key, JSON.stringify(now));
      this.#known.set(key, now);
    } catch (error) {
      whiteboardLogger('error while updating browser state verison', error);
    }
  }
}

const readStamp = (key: StampKey) => Number(readJson(key) ?? -1);
