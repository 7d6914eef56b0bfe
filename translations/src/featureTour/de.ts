import type { Texts } from '../catalogue';
import type { en } from './en';

export const de = {} satisfies Partial<Texts<typeof en>>;
