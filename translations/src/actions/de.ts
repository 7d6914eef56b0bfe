/*
 * German texts for action labels, of which the type check lets any number be absent.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * `Partial` lets ids be left out, yet a key that the English texts lack fails to compile.
 */
export const de = {
  onlineStatusNotificationItem: 'Online status',
} satisfies Partial<Texts<typeof en>>;
