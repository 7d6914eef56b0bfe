/*
 * Puts a short text into a span and turns the remaining props into its class name.
 */
import './Chip.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type ChipProps = {
  children?: ReactNode;
  title?: string;
  color?: 'dark-blue' | 'dark-orange' | 'blue' | 'grey';
  size?: 'medium' | 'small';
  isAccent?: boolean;
  isRound?: boolean;
};

const block = createBlock('chip');
/**
 * Receives everything but children and title, so a new prop that isn't about the look has to be
 * taken out by name in Chip first.
 */
const getModifiers = resolveGetBemMods<ChipProps>({ settings: ['isAccent', 'isRound'], values: ['color', 'size'] });

/** A small label. */
export function Chip({ children, title, ...look }: ChipProps) {
  return (
    <span className={block(getModifiers(look))} title={title}>
      {children}
    </span>
  );
}
