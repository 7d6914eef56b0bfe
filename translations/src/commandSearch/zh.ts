/*
 * Chinese command search texts, at present an empty set.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Keys can be added one at a time, as `Partial` asks for none of them.
 */
export const zh = {} satisfies Partial<Texts<typeof en>>;
