import type { Texts } from '../../catalogue';
import type { en } from './en';

export const fr = {
  surfoParticipantAuto: 'Auto',
} satisfies Partial<Texts<typeof en>>;
