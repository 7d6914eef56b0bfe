import type { Texts } from '../catalogue';
import type { en } from './en';

export const fr = {} satisfies Partial<Texts<typeof en>>;
