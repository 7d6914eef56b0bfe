/*
 * Names the video resolutions in French.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * Partial lets French leave out ids without a compile error.
 */
export const fr = {
  lowResolutionCIF: 'CIF',
  averageResolution360p: '360p',
  highResolution720p: '720p (HD)',
  bestResolution1080p: '1080p (FHD)',
  bestResolution4k: '2160 (4K)',
  resolutionAuto: 'Auto',
} satisfies Partial<Texts<typeof en>>;
