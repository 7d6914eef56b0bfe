/*
 * Decides which elements are passed on, what a received scene adds to the present one, and which
 * images need a new status. The merging functions tell new from old by object identity, so they
 * rely on `reconcileElements` handing back the present objects where nothing newer came.
 */
import {
  type EditorHandle,
  type ImageElement,
  type ImageStatus,
  isImageElement,
  isInvisiblySmallElement,
  reconcileElements,
  type SceneElement,
  withChanges,
} from '@pelora/whiteboard-editor/scene';

import { RETENTION_MS } from './constants';

/**
 * A deletion counts for 24 hours after `updated`: one made 23 hours ago passes, one made exactly
 * 24 hours ago doesn't.
 */
export const isSyncableElement = (element: SceneElement): boolean =>
  element.isDeleted ? Date.now() - element.updated < RETENTION_MS : !isInvisiblySmallElement(element);

export const getSyncableElements = (elements: readonly SceneElement[]): SceneElement[] =>
  elements.filter(isSyncableElement);

/** Those of `received` that `scene` lacks, or has in an older version. */
export function getNews(scene: readonly SceneElement[], received: readonly SceneElement[]): SceneElement[] {
  const known = new Set(scene);
  return reconcileElements(scene, received).filter((element) => !known.has(element));
}

/** The merged scene, or `scene` itself when `received` has no news for it. */
export function mergeNews(scene: readonly SceneElement[], received: readonly SceneElement[]): readonly SceneElement[] {
  const known = new Set(scene);
  const merged = reconcileElements(scene, received);
  // Getting the same array back lets a caller see by reference that nothing is new. A mere change
  // of order doesn't count as news.
  return merged.every((element) => known.has(element)) ? scene : merged;
}

export const getShownImages = (elements: readonly SceneElement[]): ImageElement[] =>
  elements.filter(isImageElement).filter(({ isDeleted }) => !isDeleted);

export function setImageStatus(editor: EditorHandle, status: ImageStatus, isMeant: (image: ImageElement) => boolean) {
  const isDue = (element: SceneElement) => isImageElement(element) && element.status !== status && isMeant(element);
  // Deleted elements are included because `updateScene` below is given the whole list, not just
  // the changed images.
  const elements = editor.getSceneElementsIncludingDeleted();
  if (!elements.some(isDue)) return;
  editor.updateScene({
    elements: elements.map((element) => (isDue(element) ? withChanges(element, { status }) : element)),
  });
}

export function markErroredImageElements({
  editor,
  erroredFiles,
}: {
  editor: EditorHandle;
  erroredFiles: ReadonlySet<string>;
}): void {
  setImageStatus(editor, 'error', ({ fileId }) => erroredFiles.has(fileId));
}
