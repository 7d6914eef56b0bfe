import type { Texts } from '../catalogue';
import type { en } from './en';

export const fr = {
  navigationQuillo: 'Quillo',
} satisfies Partial<Texts<typeof en>>;
