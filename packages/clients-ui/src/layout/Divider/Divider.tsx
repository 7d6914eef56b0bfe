/*
 * Draws two kinds of line, each an empty div whose look comes from its block class and modifiers.
 * The props go whole to the modifier getters, and nothing else reads them.
 */
import './Divider.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';

/**
 * These are two separate flags and not one size, so the type also allows both at once.
 */
export type DividerProps = { padding?: boolean; paddingBig?: boolean };
export type VerticalDividerProps = { isPadding?: boolean };

const divider = createBlock('divider');
const getModifiers = resolveGetBemMods<DividerProps>({ settings: ['padding', 'paddingBig'] });
const verticalDivider = createBlock('vertical-divider');
const getVerticalModifiers = resolveGetBemMods<VerticalDividerProps>({ settings: ['isPadding'] });

/** A line between sections. */
export function Divider(props: DividerProps) {
  return <div className={divider(getModifiers(props))} />;
}

/** A line between what stands in a row. */
export function VerticalDivider(props: VerticalDividerProps) {
  return <div className={verticalDivider(getVerticalModifiers(props))} />;
}
