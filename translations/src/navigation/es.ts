import type { Texts } from '../catalogue';
import type { en } from './en';

export const es = {
  navigationQuillo: 'Quillo',
} satisfies Partial<Texts<typeof en>>;
