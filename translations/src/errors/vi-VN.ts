/*
 * Holds the Vietnamese error texts, of which there are none so far.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * `Partial` lets the table stay empty, while `satisfies` still rejects unknown keys.
 */
export const viVN = {} satisfies Partial<Texts<typeof en>>;
