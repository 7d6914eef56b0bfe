import { type AppState, cleanAppStateForStorage, getDefaultAppState } from './appState';
import type { SceneElement, SceneFile, SceneFiles } from './elements';
import { isImageDataUrl, isRecord } from './forms';
import { reconcileElements } from './reconcile';

export type RestoredScene = { elements: SceneElement[]; appState: AppState; files: SceneFiles };
export type UncheckedScene = { elements?: unknown; appState?: unknown; files?: unknown };

/** Beyond it, the sum of a scene's versions could grow too large to tell one change from none. */
const HIGHEST_VERSION = 2 ** 32 - 1;
/** A record nested far deeper can be parsed but not written again, and would stop every message and save. */
const DEEPEST = 32;

const isShallow = (value: unknown, levels = DEEPEST): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (levels > 0 && Object.values(value).every((inner) => isShallow(inner, levels - 1)));

const isElement = (value: unknown): value is SceneElement =>
  isRecord(value) &&
  typeof value.id === 'string' &&
  typeof value.type === 'string' &&
  typeof value.version === 'number' &&
  Number.isSafeInteger(value.version) &&
  value.version >= 0 &&
  value.version <= HIGHEST_VERSION &&
  typeof value.isDeleted === 'boolean' &&
  Number.isFinite(value.updated) &&
  isShallow(value);

const isPictureFile = (value: unknown): value is SceneFile =>
  isRecord(value) &&
  typeof value.id === 'string' &&
  typeof value.mimeType === 'string' &&
  typeof value.created === 'number' &&
  typeof value.dataURL === 'string' &&
  isImageDataUrl(value.dataURL);

/** The records among `data`, untouched, each id once and in stacking order. What can't even be merged is dropped. */
export const restoreElements = (data: unknown): SceneElement[] =>
  Array.isArray(data) ? reconcileElements([], data.filter(isElement)) : [];

export const restoreFiles = (data: unknown): SceneFiles =>
  Object.fromEntries((isRecord(data) ? Object.values(data) : []).filter(isPictureFile).map((file) => [file.id, file]));

/** The defaults, overlaid with `localAppState` and then with `data`. */
export const restoreAppState = (data: unknown, localAppState?: unknown): AppState => ({
  ...getDefaultAppState(),
  ...cleanAppStateForStorage(localAppState),
  ...cleanAppStateForStorage(data),
});

export const restoreScene = (data: UncheckedScene | null | undefined, localAppState?: unknown): RestoredScene => ({
  elements: restoreElements(data?.elements),
  appState: restoreAppState(data?.appState, localAppState),
  files: restoreFiles(data?.files),
});
