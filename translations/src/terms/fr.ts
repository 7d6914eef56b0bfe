import type { Texts } from '../catalogue';
import type { en } from './en';

// No screen shows `activeStream`.
export const fr = {} satisfies Partial<Texts<typeof en, 'activeStream'>>;
