import type { Texts } from '../catalogue';
import type { en } from './en';

// No screen shows `activeStream`.
export const es = {} satisfies Partial<Texts<typeof en, 'activeStream'>>;
