import type { Texts } from '../../catalogue';
import type { en } from './en';

export const es = {
  surfoParticipantAuto: 'Auto',
} satisfies Partial<Texts<typeof en>>;
