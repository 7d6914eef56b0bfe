export type * from '../port';
export { createTranslator, DEFAULT_LANG_CODE, type TextKey, type Translate } from '../texts';
export {
  type AppState,
  cleanAppStateForStorage,
  getDefaultAppState,
  type SceneBounds,
  type StoredAppState,
  type Theme,
} from './appState';
export {
  getSceneVersion,
  type ImageElement,
  type ImageStatus,
  type SceneElement,
  type SceneFile,
  type SceneFiles,
  withChanges,
} from './elements';
export {
  type BinaryData,
  type Bytes,
  decodeData,
  decryptData,
  encodeData,
  encryptData,
  generateEncryptionKey,
  IV_LENGTH,
} from './encoding';
export { formatSize } from './formatSize';
export { isImageElement, isInvisiblySmallElement } from './forms';
export type { LibraryData } from './library';
export { reconcileElements } from './reconcile';
export { restoreAppState, type RestoredScene, restoreElements, restoreScene } from './restore';
export { cleanElementsForStorage, parseSceneFile, pickUsedFiles, serializeScene, withNewFileIds } from './serialize';
