import { createDebugLogger } from '@pelora/features';

import type { ShareContentInstance } from './model/ShareContent';
import type { ShareContentCoreApi, ShareContentDependencies } from './ports';
import type { ShareAudioService } from './services/ShareAudioService';
import type { ShareSessionService } from './services/ShareSessionService';
import type { VideoSourceService } from './services/VideoSourceService';

export type ShareContext = {
  instance: ShareContentInstance;
  dependencies: ShareContentDependencies;
  services: { videoSource: VideoSourceService; shareAudio: ShareAudioService; shareSession: ShareSessionService };
};

export const createShareLogger = (part: string) => createDebugLogger(`ShareContent: ${part}`);

export function findShareResolution(coreApi: ShareContentCoreApi) {
  const { resolutions, resolutionId } = coreApi.getSettings();
  return resolutions.find(({ id }) => id === resolutionId);
}
