import type { Texts } from '../catalogue';
import type { en } from './en';

export const de = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
} satisfies Partial<Texts<typeof en>>;
