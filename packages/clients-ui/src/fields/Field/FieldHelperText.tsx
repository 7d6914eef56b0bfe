/*
 * Wraps a text in one `div` whose class tells the stylesheet whether it is persistent or a
 * validation message. Both are off unless asked for, and the `div` is drawn even without children.
 */
import './FieldHelperText.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type FieldHelperTextProps = { children?: ReactNode; persistent?: boolean; validationMsg?: boolean };

const block = createBlock('field-helper-text');
const getModifiers = resolveGetBemMods<FieldHelperTextProps>({ settings: ['persistent', 'validationMsg'] });

export function FieldHelperText({ children, persistent = false, validationMsg = false }: FieldHelperTextProps) {
  return <div className={block(getModifiers({ persistent, validationMsg }))}>{children}</div>;
}
