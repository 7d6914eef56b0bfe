import { compareShallow } from 'mobx';
import { types, type Instance } from 'mobx-state-tree';

import type { StoredImage } from '../contracts';

type ImageSyncStatus = 'SYNCED' | 'SYNC_IN_PROGRESS' | 'FAILED';

export const svgToDataUrl = (svg: string) => `data:image/svg+xml,${encodeURIComponent(svg)}`;

/** A picture that the user may put in place of a built-in one, and how its saving stands. */
export const createImageHolder = (baseImage: StoredImage) =>
  types
    .model({ image: types.frozen<StoredImage>(baseImage), status: types.frozen<ImageSyncStatus>('SYNCED') })
    .views((self) => ({
      get isBaseImage(): boolean {
        return self.image.id === baseImage.id;
      },
    }))
    .actions((self) => ({
      /** The same picture again is no change. */
      setImage({ id, type, width, height, dataURL }: StoredImage) {
        const image = { id, type, width, height, dataURL };
        if (!compareShallow(image, self.image)) self.image = image;
      },
      reset() {
        this.setImage(baseImage);
        self.status = 'SYNCED';
      },
      setStatus(status: ImageSyncStatus) {
        self.status = status;
      },
    }));

export type ImageHolder = Instance<ReturnType<typeof createImageHolder>>;
