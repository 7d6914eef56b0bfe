/*
 * Gives the parts of the share panel their common ground: the context with model, ports and
 * services, a logger named after the part, and the lookup of the size to capture.
 */
import { createDebugLogger } from '@pelora/features';

import { hasAutoResolution } from '../../media-devices';
import type { ShareContentInstance } from './model/ShareContent';
import type { ShareContentCoreApi, ShareContentDependencies } from './ports';
import type { SizeOfShare } from './model/values';
import type { ShareAudioService } from './services/ShareAudioService';
import type { ShareSessionService } from './services/ShareSessionService';
import type { VideoSourceService } from './services/VideoSourceService';

export type ShareContext = {
  instance: ShareContentInstance;
  dependencies: ShareContentDependencies;
  services: { videoSource: VideoSourceService; shareAudio: ShareAudioService; shareSession: ShareSessionService };
};

export const createShareLogger = (part: string) => createDebugLogger(`ShareContent: ${part}`);

/** A screen has text to read, so "Auto" takes it as it is. A camera's "Auto" is smaller. */
const LARGEST_AUTOMATIC_SHARE = { width: 1920, height: 1080 };

/**
 * Reads the settings at each call, so a new choice is seen the next time. The result is undefined
 * when no resolution has the selected id.
 */
export function findShareResolution(coreApi: ShareContentCoreApi): SizeOfShare | undefined {
  const { resolutions, resolutionId } = coreApi.getSettings();
  const resolution = resolutions.find(({ id }) => id === resolutionId);
  // An entry with automatic resolution yields 1920 by 1080 whatever its own size, while a fixed
  // entry of 1280 by 720 comes back as it is.
  return resolution && hasAutoResolution(resolution) ? LARGEST_AUTOMATIC_SHARE : resolution;
}
