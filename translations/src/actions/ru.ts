/*
 * Russian texts for action labels, a partial set checked against the English ids.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * The ids may be incomplete, but each must exist in `en`.
 */
export const ru = { edit: 'Правка' } satisfies Partial<Texts<typeof en>>;
