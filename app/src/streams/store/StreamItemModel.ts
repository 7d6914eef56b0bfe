/*
 * Holds one stream: the server's fields, the levels its player found and the chosen resolution.
 * `_levels` keeps a place for each level, so a position in it is the player's own index.
 */
import { types } from 'mobx-state-tree';

import type { Resolution, StreamFields } from '../contracts';

const OFFERED: readonly Resolution[] = ['240p', '360p', '720p', '1080p'];

export const StreamItemModel = types
  .model('StreamItem', {
    id: types.identifier,
    number: types.string,
    description: '',
    preview: '',
    src: types.string,
    time: 0,
    duration: 0,
    online: 0,
    /** One for each level of the player; null where its height isn't offered. */
    _levels: types.frozen<readonly (Resolution | null)[]>([]),
    currentResolution: types.optional(types.enumeration<Resolution>('Resolution', ['Auto', ...OFFERED]), 'Auto'),
  })
  .views((self) => ({
    get availableResolutions() {
      return self._levels.filter((level) => level !== null);
    },
    get availableResolutionsReversed() {
      return this.availableResolutions.toReversed();
    },
    get currentResolutionIndex() {
      // Heights 240, 480 and 720 give `240p`, null, `720p`, so the choice of 720p yields 2, not 1.
      // `Auto` is never among the levels and yields -1.
      return self._levels.indexOf(self.currentResolution);
    },
  }))
  .actions((self) => {
    const choose = (resolution: Resolution) => () => {
      self.currentResolution = resolution;
    };
    return {
      // The fields must carry this stream's own id, as an identifier can't change. Levels and the
      // chosen resolution aren't among them and stay.
      update(fields: StreamFields) {
        // Whoever watches it goes on watching while the server doesn't tell the address.
        Object.assign(self, fields, { src: fields.src || self.src });
      },
      setResolutions(levels: readonly { height: number }[]) {
        // One level leaves nothing to choose; the levels known before are kept.
        if (levels.length <= 1) return;
        self._levels = levels.map(({ height }) => OFFERED.find((offered) => offered === `${height}p`) ?? null);
      },
      setCurrentResolution240: choose('240p'),
      setCurrentResolution360: choose('360p'),
      setCurrentResolution720: choose('720p'),
      setCurrentResolution1080: choose('1080p'),
      setCurrentResolutionAuto: choose('Auto'),
    };
  });
