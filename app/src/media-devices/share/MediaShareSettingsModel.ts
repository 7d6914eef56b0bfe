/*
 * Stores the chosen share resolution as an id and looks the entry up on reading. The second model
 * extends the first with a view that pairs this id with the whole list on offer.
 */
import { types } from 'mobx-state-tree';

import type { ShareSettingsState, VideoResolution } from '../contracts';
import { requireResolution, toShareResolution, VIDEO_RESOLUTION_AUTO, VIDEO_RESOLUTIONS } from '../devices/resolutions';

export const ShareResolutionModel = types
  .model({ resolutionId: VIDEO_RESOLUTION_AUTO })
  .views((self) => ({
    get resolution(): VideoResolution {
      return requireResolution(self.resolutionId);
    },
  }))
  .actions((self) => ({
    setResolutionFromId(id: string) {
      // Keeps the id of the entry found, not the argument itself.
      self.resolutionId = requireResolution(id).id;
    },
  }));

export const MediaShareSettingsModel = ShareResolutionModel.named('MediaShareSettingsModel').views((self) => ({
  get shareSettingsState(): ShareSettingsState {
    return { resolutionId: self.resolutionId, resolutions: VIDEO_RESOLUTIONS.map(toShareResolution) };
  },
}));
