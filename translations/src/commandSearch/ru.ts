/*
 * Russian command search texts, at present an empty set.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * `Partial` is what lets the empty object compile; ids added here must exist in `en`.
 */
export const ru = {} satisfies Partial<Texts<typeof en>>;
