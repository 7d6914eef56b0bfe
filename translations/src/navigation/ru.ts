import type { Texts } from '../catalogue';
import type { en } from './en';

export const ru = {
  navigationQuillo: 'Quillo',
} satisfies Partial<Texts<typeof en>>;
