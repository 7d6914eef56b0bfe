/*
 * Hands the editor and the translated texts down to the components. Texts have a default and work
 * without a provider, whereas `useEditor` throws outside of one.
 */
import { createContext, useContext } from 'react';

import type { Editor } from './model/Editor';
import { createTranslator, type Translate } from './texts';

export const EditorContext = createContext<Editor | undefined>(undefined);
export const TextsContext = createContext<Translate>(createTranslator());

export function useEditor(): Editor {
  const editor = useContext(EditorContext);
  if (!editor) throw new Error('This component must stand inside WhiteboardEditor');
  return editor;
}

export const useTexts = (): Translate => useContext(TextsContext);
