/*
 * Wraps its children in a single block element and hands its class the modifiers that
 * `resolveGetBemMods` makes of the props. It keeps no state, and the spacing itself is left to the
 * stylesheet.
 */
import './FieldBox.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type FieldBoxProps = { children?: ReactNode; noIndent?: boolean };

const block = createBlock('field-box');
const getModifiers = resolveGetBemMods<FieldBoxProps>({ values: ['noIndent'] });

/** Space around the fields of a settings or form screen. */
export function FieldBox({ children, noIndent }: FieldBoxProps) {
  return <div className={block(getModifiers({ noIndent }))}>{children}</div>;
}
