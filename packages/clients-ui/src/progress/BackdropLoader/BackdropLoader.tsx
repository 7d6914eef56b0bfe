/*
 * Renders a single empty div and leaves its whole look to the stylesheet, which is steered by two
 * modifiers.
 */
import './BackdropLoader.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';

export type BackdropLoaderProps = { active?: boolean; elevated?: boolean };

const block = createBlock('backdrop-loader');
const getModifiers = resolveGetBemMods<BackdropLoaderProps>({ settings: ['active', 'elevated'] });

/** Dims what it lies on while something is loaded there. */
export function BackdropLoader({ active = false, elevated = false }: BackdropLoaderProps) {
  // The div is there while inactive too; only its modifiers change.
  return <div className={block(getModifiers({ active, elevated }))} />;
}
