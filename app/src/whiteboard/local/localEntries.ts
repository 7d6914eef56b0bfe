/*
 * Reads, writes, measures and clears the board's entries in localStorage. The scene functions
 * build on readText, writeText and readJson, which log a failure instead of throwing, so a full or
 * blocked storage doesn't stop the board. The price is that a caller isn't told when a write has
 * failed.
 */
import {
  type AppState,
  cleanAppStateForStorage,
  cleanElementsForStorage,
  type RestoredScene,
  restoreScene,
  type SceneElement,
} from '@pelora/whiteboard-editor/scene';

import { whiteboardLogger } from '../logger';

/**
 * "whiteboard-library" stands here twice, as the name of a database and of a localStorage entry,
 * so these 8 names give 7 different keys.
 */
export const WhiteboardStorageKeys = {
  LOCAL_STORAGE_ELEMENTS: 'whiteboard-elements',
  LOCAL_STORAGE_APP_STATE: 'whiteboard-state',
  LOCAL_STORAGE_COLLAB: 'whiteboard-collab',
  LOCAL_STORAGE_THEME: 'whiteboard-theme',
  VERSION_DATA_STATE: 'version-dataState',
  VERSION_FILES: 'version-files',
  IDB_LIBRARY: 'whiteboard-library',
  __LEGACY_LOCAL_STORAGE_LIBRARY: 'whiteboard-library',
} as const;

const { LOCAL_STORAGE_ELEMENTS, LOCAL_STORAGE_APP_STATE, LOCAL_STORAGE_COLLAB } = WhiteboardStorageKeys;
/** The same storage holds the user's profiles, settings and history, which are none of the board's business. */
const OWN_KEYS = [...new Set(Object.values(WhiteboardStorageKeys))];

/**
 * A missing entry and an unreadable storage both give undefined.
 */
export function readText(key: string): string | undefined {
  try {
    return localStorage.getItem(key) ?? undefined;
  } catch (error) {
    whiteboardLogger(`${key} can't be read`, error);
    return undefined;
  }
}

export function writeText(key: string, text: string): void {
  try {
    localStorage.setItem(key, text);
  } catch (error) {
    whiteboardLogger(`${key} can't be written`, error);
  }
}

/**
 * A missing entry gives null, by way of the text "null", and a broken one gives undefined. Callers
 * use `??` or restoreScene, so they needn't tell the two apart.
 */
export function readJson(key: string): unknown {
  try {
    return JSON.parse(readText(key) ?? 'null');
  } catch (error) {
    whiteboardLogger(`${key} is no JSON`, error);
    return undefined;
  }
}

export const readLocalScene = (): RestoredScene =>
  restoreScene({ elements: readJson(LOCAL_STORAGE_ELEMENTS), appState: readJson(LOCAL_STORAGE_APP_STATE) });

export function writeLocalScene(elements: readonly SceneElement[], appState: AppState): void {
  writeText(LOCAL_STORAGE_ELEMENTS, JSON.stringify(cleanElementsForStorage(elements)));
  // Written apart from the elements: if this one fails, the new elements stand beside the old
  // state.
  writeText(LOCAL_STORAGE_APP_STATE, JSON.stringify(cleanAppStateForStorage(appState)));
}

/** In characters. */
export function measureLocalScene(): { scene: number; total: number } {
  const measure = (key: string) => readText(key)?.length ?? 0;
  const scene = measure(LOCAL_STORAGE_ELEMENTS);
  // `scene` counts the elements alone. With 1000 characters of elements, 200 of state and 50 of
  // collaboration data, the result is 1000 and 1250.
  return { scene, total: scene + measure(LOCAL_STORAGE_APP_STATE) + measure(LOCAL_STORAGE_COLLAB) };
}

/**
 * Text that is no JSON, such as a bare dark, is shown as it is. A missing entry ends as undefined,
 * which JSON.stringify leaves out.
 */
export const describeOwnEntries = (): string =>
  JSON.stringify(Object.fromEntries(OWN_KEYS.map((key) => [key, readJson(key) ?? readText(key)])));

export function clearOwnEntries(): void {
  for (const key of OWN_KEYS) localStorage.removeItem(key);
}
