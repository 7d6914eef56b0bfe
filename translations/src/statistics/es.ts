import type { Texts } from '../catalogue';
import type { en } from './en';

export const es = {} satisfies Partial<Texts<typeof en>>;
