/*
 * Holds the video preview for the camera panel and condenses the devices' video state into one
 * projection to draw from.
 */
import { StaticPropsViewBuilder } from '@pelora/framework';

import type { MediaDevices } from '../../media-devices';

/** Keeps the camera open while its panel is shown, also for a user whose video is muted. */
export class VideoSettingsPresenter extends StaticPropsViewBuilder<MediaDevices> {
  override init() {
    const { acquireVideoPreview, releaseVideoPreview } = this.store.executableActions;
    // Identifies this one holder of the preview. The closure keeps the object, so the release
    // passes the very same one that acquired.
    const previewOwner = {};
    acquireVideoPreview.execute(previewOwner);
    return () => releaseVideoPreview.execute(previewOwner);
  }

  createPropsView() {
    const { getVideoPreview, getVideoDeviceSettings } = this.store.state.systemDevices;
    return {
      // The self view gets `previewTrack`, but the extended settings need `realTrack`. Resolution
      // is locked while loading and when no real track is available.
      getProjection: () => {
        const { isLoading, isRealTrackAvailable, isRealTrackNotAvailable, previewTrack, realTrack } = getVideoPreview();
        const { isActiveMirrorViewMode, isAvailable } = getVideoDeviceSettings();
        return {
          showRealVideoSettings: isAvailable,
          extendedSettings:
            isRealTrackAvailable && realTrack ? { isActiveMirrorViewMode, videoTrack: realTrack } : undefined,
          isResolutionDisabled: isLoading || isRealTrackNotAvailable,
          preview: { isActiveMirrorViewMode, isLoading, videoTrack: previewTrack },
        };
      },
    };
  }
}
