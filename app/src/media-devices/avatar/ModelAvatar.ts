/*
 * Models the still picture that is sent in place of the camera. The shared image holder brings the
 * picture and its sync status, and this model adds how far the choice of a new one has come. That
 * progress is one frozen value which `setUpload` replaces whole, so a crop source and an error can
 * never stand side by side. The views narrow it by its status and give undefined when the status
 * does not match.
 */
import { types } from 'mobx-state-tree';

import type { AvatarError, AvatarPersistence, StoredImage } from '../contracts';
import { createImageHolder, svgToDataUrl } from '../images/createImageHolder';

export const AVATAR_WIDTH = 1280;
export const AVATAR_HEIGHT = 720;

/**
 * The drawing's 1920 by 1080 and the declared 1280 by 720 are both 16:9, so scaling it down
 * distorts nothing.
 */
export const BASE_AVATAR_IMAGE: StoredImage = {
  id: 'noVideoSvg',
  type: 'svg',
  width: AVATAR_WIDTH,
  height: AVATAR_HEIGHT,
  dataURL: svgToDataUrl(
    '<svg xmlns="http://www.w3.org/2000/svg" width="1920" height="1080" viewBox="0 0 1920 1080" fill="#171826">' +
      '<rect width="1920" height="1080"/>' +
      '<circle cx="960" cy="540" r="240" fill="#4e5983"/>' +
      '<circle cx="960" cy="476" r="80"/>' +
      '<path d="M816 662c22-46 76-72 144-72s122 26 144 72a189 189 0 0 1-288 0z"/>' +
      '</svg>',
  ),
};

const PERSISTENCE_STATES = { SYNCED: 'synced', SYNC_IN_PROGRESS: 'syncing', FAILED: 'failed' } as const;

/** Where the choice of a picture stands. */
type Upload =
  | { status: 'idle' | 'reading' | 'applying' }
  | { status: 'cropping'; source: string }
  | { status: 'failed'; error: AvatarError };

/** The still picture that stands in for the camera. */
export const ModelAvatar = createImageHolder(BASE_AVATAR_IMAGE)
  .named('ModelAvatar')
  .props({ upload: types.frozen<Upload>({ status: 'idle' }) })
  .views((self) => ({
    get cropSource(): string | undefined {
      return self.upload.status === 'cropping' ? self.upload.source : undefined;
    },
    get avatarUploaderError(): AvatarError | undefined {
      return self.upload.status === 'failed' ? self.upload.error : undefined;
    },
    get isAvatarUploaderApplying(): boolean {
      return self.upload.status === 'applying';
    },
    get avatarUploaderPersistenceState(): AvatarPersistence {
      return PERSISTENCE_STATES[self.status];
    },
  }))
  .actions((self) => ({
    setUpload(upload: Upload) {
      self.upload = upload;
    },
  }));
