/*
 * Gives the Chinese texts for two bit rate units.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * {value} takes the number and must keep its name.
 */
export const zh = {
  kilobitsPerSecond: '{value} Kb/s',
  megabitsPerSecond: '{value} Mb/s',
} satisfies Partial<Texts<typeof en>>;
