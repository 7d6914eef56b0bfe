/*
 * Reads library data leniently: the list is taken out first with its items unchecked, and only
 * then turned into items that can be drawn.
 */
import type { DrawableElement, SceneFiles } from './elements';
import { isRecord, isShown } from './forms';
import { restoreElements, restoreFiles } from './restore';

export type LibraryItem = { id: string; elements: readonly DrawableElement[]; files: SceneFiles };
/** Items that this editor can't read are carried along. */
export type LibraryData = { libraryItems: readonly unknown[] };

export const getStoredItems = (data: unknown): readonly unknown[] =>
  isRecord(data) && Array.isArray(data.libraryItems) ? data.libraryItems : [];

export const restoreLibraryItems = (items: readonly unknown[]): LibraryItem[] =>
  items.flatMap((item) => {
    if (!isRecord(item) || typeof item.id !== 'string') return [];
    const elements = restoreElements(item.elements).filter(isShown);
    // An item without a single element that passes `isShown` yields nothing here, though the raw
    // list still holds it.
    return elements.length > 0 ? [{ id: item.id, elements, files: restoreFiles(item.files) }] : [];
  });
