import type { AppState } from './appState';
import { createId, findFile, type SceneElement, type SceneFile, type SceneFiles } from './elements';
import { isImageElement, isInvisiblySmallElement, isRecord } from './forms';
import { type RestoredScene, restoreScene } from './restore';

const FORMAT = 'pelora-whiteboard';

/** For a copy that is never merged again, and so needs no memory of what was deleted. */
export const cleanElementsForStorage = (elements: readonly SceneElement[]): SceneElement[] =>
  elements.filter((element) => !element.isDeleted && !isInvisiblySmallElement(element));

/** The files that the pictures among `elements` show. */
export const pickUsedFiles = (elements: readonly SceneElement[], files: SceneFiles): SceneFiles =>
  Object.fromEntries(
    elements
      .filter(isImageElement)
      .flatMap(({ fileId }) => findFile(files, fileId) ?? [])
      .map((file) => [file.id, file]),
  );

/** A scene file as JSON text. Without `files` its pictures only refer to theirs, as a shared scene does. */
export function serializeScene(
  elements: readonly SceneElement[],
  { viewBackgroundColor }: Pick<AppState, 'viewBackgroundColor'>,
  files: SceneFiles = {},
): string {
  const kept = cleanElementsForStorage(elements);
  return JSON.stringify({
    type: FORMAT,
    version: 1,
    elements: kept,
    appState: { viewBackgroundColor },
    files: pickUsedFiles(kept, files),
  });
}

/** Throws when `text` is no scene file. */
export function parseSceneFile(text: string, localAppState?: unknown): RestoredScene {
  const data: unknown = JSON.parse(text);
  if (!isRecord(data) || data.type !== FORMAT || !Array.isArray(data.elements)) throw new Error('Not a scene file');
  return restoreScene(data, localAppState);
}

/** A copy whose pictures have files of their own, so that storing these overwrites none of the original's. */
export function withNewFileIds<Element extends SceneElement>(
  elements: readonly Element[],
  files: SceneFiles,
): { elements: Element[]; files: SceneFiles } {
  const newIds = new Map<string, string>();
  const copies: Record<string, SceneFile> = {};
  const renamed = elements.map((element) => {
    if (element.isDeleted || !isImageElement(element)) return element;
    const id = newIds.get(element.fileId) ?? createId();
    newIds.set(element.fileId, id);
    const file = findFile(files, element.fileId);
    if (file) copies[id] = { ...file, id };
    return { ...element, fileId: id, status: file ? 'pending' : 'error' };
  });
  return { elements: renamed, files: copies };
}
