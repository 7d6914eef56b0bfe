/*
 * Holds which features the server allows in a conference, together with how the last attempt to
 * learn them went. The stored flags count only while the status is success; the enabled getters
 * combine the two, so an idle or failed store shows every feature as off. A server record is first
 * mapped to flags and then written along with the success status.
 */
import type { ConferenceFeatures as FeatureRecord } from '@pelora/vcs-api';
import { applySnapshot, types } from 'mobx-state-tree';

import type { ConferenceFeatureFlags } from '../contracts';

const ConferenceFeaturesRequestStatus = types.enumeration('ConferenceFeaturesRequestStatus', [
  'idle',
  'success',
  'fail',
]);

export const ConferenceFeaturesModel = types
  .model('ConferenceFeatures', {
    reactions: false,
    watermarkVideo: false,
    requestWord: false,
    whiteboard: false,
    surfo: false,
    requestStatus: types.optional(ConferenceFeaturesRequestStatus, 'idle'),
  })
  .views((self) => ({
    // True before the first answer and again after a reset.
    get isIdleRequestStatus() {
      return self.requestStatus === 'idle';
    },
    get isSuccessRequestStatus() {
      return self.requestStatus === 'success';
    },
    get isFailRequestStatus() {
      return self.requestStatus === 'fail';
    },
  }))
  .views((self) => ({
    get isEnabledReactions() {
      return self.isSuccessRequestStatus && self.reactions;
    },
    get isEnabledWatermarkVideo() {
      return self.isSuccessRequestStatus && self.watermarkVideo;
    },
    get isEnabledRequestWord() {
      return self.isSuccessRequestStatus && self.requestWord;
    },
    get isEnabledWhiteboard() {
      return self.isSuccessRequestStatus && self.whiteboard;
    },
    // Not the opposite of the enabled getter: before an answer both are false, so a refusal by the
    // server can be told from not knowing yet.
    get isDisabledWhiteboardByServer() {
      return self.isSuccessRequestStatus && !self.whiteboard;
    },
    get isEnabledSurfo() {
      return self.isSuccessRequestStatus && self.surfo;
    },
  }))
  .actions((self) => ({
    setWithSyncedStatus(flags: ConferenceFeatureFlags) {
      self.reactions = flags.isEnabledReactions;
      self.watermarkVideo = flags.isEnabledWatermarkVideo;
      self.requestWord = flags.isEnabledRequestWord;
      self.whiteboard = flags.isEnabledWhiteboard;
      self.surfo = flags.isEnabledSurfo;
      // Comes in the same action as the flags, so observers don't see a success with half of them
      // written.
      self.requestStatus = 'success';
    },
    // The flags stay stored but no longer show, as the getters ask for success.
    setFailStatus() {
      self.requestStatus = 'fail';
    },
    resetStatus() {
      self.requestStatus = 'idle';
    },
    // An empty snapshot puts the flags back to false and the status to idle.
    reset() {
      applySnapshot(self, {});
    },
  }));

/** A server leaves out the features that it is too old for. */
export const mapServerFeaturesToFlags = (record: Partial<FeatureRecord>): ConferenceFeatureFlags => ({
  isEnabledReactions: record.allowReactions ?? false,
  isEnabledWatermarkVideo: record.videoWatermark ?? false,
  isEnabledRequestWord: record.allowRequestWord ?? false,
  isEnabledWhiteboard: record.allowWhiteboard ?? false,
  isEnabledSurfo: record.surfoEnabled ?? false,
});
