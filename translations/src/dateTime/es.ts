import type { Texts } from '../catalogue';
import type { en } from './en';

export const es = {
  longFormatting: '{minutes} {seconds}',
  duration: '{value} {unit}',
  timerFormatting: '{minutes}:{seconds}',
} satisfies Partial<Texts<typeof en>>;
