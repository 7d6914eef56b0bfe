/*
 * Holds the user's choice of a background: the mode, the blur's strength, a picture and a list of
 * videos. The view `backgroundSource` condenses these into the one value that the video processor
 * takes. The actions check what they are given and leave the state as it was when it does not fit.
 */
import { types } from 'mobx-state-tree';

import type { MediaDevicesPreferences } from '@pelora/sdk';
import type { BackgroundSource } from '@pelora/video-processor';

import type { StoredImage, VideoBackgroundMode, VideoBackgroundSource, VideoBackgroundState } from '../contracts';
import { createImageHolder, svgToDataUrl } from '../images/createImageHolder';

const DEFAULT_BLUR_STRENGTH = 0.8;

const BASE_BACKGROUND_IMAGE: StoredImage = {
  id: 'noBackgroundSvg',
  type: 'svg',
  width: 1920,
  height: 1080,
  dataURL: svgToDataUrl(
    '<svg xmlns="http://www.w3.org/2000/svg" width="1920" height="1080" viewBox="0 0 1920 1080">' +
      '<rect width="1920" height="1080" fill="#171826"/>' +
      '</svg>',
  ),
};

/**
 * Both bounds are allowed; NaN fails the comparisons and is refused.
 */
const isValidBlurStrength = (value: unknown): value is number => typeof value === 'number' && value >= 0 && value <= 1;

const ModelBackground = createImageHolder(BASE_BACKGROUND_IMAGE)
  .named('ModelBackground')
  .views((self) => ({
    get videoBackgroundImageState(): VideoBackgroundState['image'] {
      const { image, isBaseImage, status } = self;
      return { ...image, isBaseImage, isFailed: status === 'FAILED', isLoading: status === 'SYNC_IN_PROGRESS' };
    },
  }));

/** What the user wants to be seen behind them. */
export const VideoProcessingSettings = types
  .model('VideoProcessingSettings', {
    mode: types.frozen<VideoBackgroundMode>('none'),
    blurStrength: DEFAULT_BLUR_STRENGTH,
    background: types.optional(ModelBackground, {}),
    videoSources: types.frozen<readonly VideoBackgroundSource[]>(),
    selectedVideoSourceId: types.maybe(types.string),
  })
  .views((self) => ({
    get isActive(): boolean {
      return self.mode !== 'none';
    },
    // Without a selection, or with one that is no longer in the list, the first video counts. An
    // empty list gives undefined.
    get selectedVideoSource(): VideoBackgroundSource | undefined {
      return self.videoSources.find(({ id }) => id === self.selectedVideoSourceId) ?? self.videoSources[0];
    },
    /** Nothing when the mode has nothing to show. */
    get backgroundSource(): BackgroundSource | undefined {
      if (self.mode === 'blur') return { type: 'blur', strength: self.blurStrength };
      // With no video at all this is undefined, though the mode is `video`.
      if (self.mode === 'video') return this.selectedVideoSource && { type: 'video', source: this.selectedVideoSource };
      const { dataURL, width, height } = self.background.image;
      return self.mode === 'image' && dataURL ? { type: 'image', source: { dataURL, width, height } } : undefined;
    },
  }))
  .actions((self) => ({
    setMode(mode: VideoBackgroundMode) {
      // Checked at run time too, since a stored mode is passed in as well. `video` needs at least
      // one source; a refused mode leaves the former one in place.
      const isPossible = mode === 'video' ? self.videoSources.length > 0 : ['none', 'blur', 'image'].includes(mode);
      if (isPossible) self.mode = mode;
    },
    setBlurStrength(strength: number) {
      if (isValidBlurStrength(strength)) self.blurStrength = strength;
    },
    selectVideoSource(id: string | undefined) {
      // An unknown id is ignored, and so is undefined, so a selection cannot be cleared this way.
      if (self.videoSources.some((source) => source.id === id)) self.selectedVideoSourceId = id;
    },
    applyVideoBackgroundPreferences(stored: MediaDevicesPreferences['videoBackground']) {
      // Unlike `setBlurStrength`, an invalid stored value does not keep the current strength but
      // brings back 0.8.
      self.blurStrength = isValidBlurStrength(stored.blurStrength) ? stored.blurStrength : DEFAULT_BLUR_STRENGTH;
      this.selectVideoSource(stored.selectedVideoSourceId);
      this.setMode(stored.mode);
    },
  }));
