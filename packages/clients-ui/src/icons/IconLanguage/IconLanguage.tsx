import './IconLanguage.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type IconLanguageProps = { children?: ReactNode; active?: boolean; hoverable?: boolean };

const block = createBlock('icon-language');
const getModifiers = resolveGetBemMods<IconLanguageProps>({ settings: ['active', 'hoverable'] });

/** The code of a language, "EN" for instance, where an icon would stand. */
export function IconLanguage({ children, ...state }: IconLanguageProps) {
  return <span className={block(getModifiers(state))}> {children}</span>;
}
