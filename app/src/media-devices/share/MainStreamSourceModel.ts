/*
 * Keeps the user's track and the shared track side by side and derives from them the one to send.
 * A shared track wins while it is set, and clearing it brings the user's track back without
 * setting that again.
 */
import { types } from 'mobx-state-tree';

import type { MainStreamSource } from '../contracts';

type Sources = { userVideoTrack: MediaStreamTrack | undefined; shareVideoTrack: MediaStreamTrack | undefined };

/** Which picture a call's main stream sends. Both tracks are only borrowed, and are never stopped here. */
export const MainStreamSourceModel = types
  .model('MainStreamSourceModel')
  .volatile((): Sources => ({ userVideoTrack: undefined, shareVideoTrack: undefined }))
  .views((self) => ({
    get sourceState(): MainStreamSource {
      const { shareVideoTrack } = self;
      return { videoTrack: shareVideoTrack ?? self.userVideoTrack, isShareSource: shareVideoTrack !== undefined };
    },
  }))
  .actions((self) => ({
    setUserSource(track: MediaStreamTrack | undefined) {
      self.userVideoTrack = track;
    },
    setShareSource(track: MediaStreamTrack | undefined) {
      self.shareVideoTrack = track;
    },
  }));
