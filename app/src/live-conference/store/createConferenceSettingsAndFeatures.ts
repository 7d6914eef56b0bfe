/*
 * Joins the settings and the features of a conference in one store, and answers questions about
 * them without showing which part holds the answer. The pollers write to the two parts, and
 * readers may go through the functions here.
 */
import { type SnapshotIn, types } from 'mobx-state-tree';

import { ConferenceFeaturesModel } from './ConferenceFeaturesModel';
import { ConferenceSettingsModel } from './ConferenceSettingsModel';

const ConferenceModel = types
  .model('Conference', {
    conferenceSettings: types.optional(ConferenceSettingsModel, {}),
    conferenceFeatures: types.optional(ConferenceFeaturesModel, {}),
  })
  .views((self) => ({
    get isEnabledReactions() {
      return self.conferenceFeatures.isEnabledReactions;
    },
    // These are functions and not getters, so they can be handed on as ports; they read the store
    // when called, not when passed.
    hasEnabledRequestWord: () => self.conferenceFeatures.isEnabledRequestWord,
    hasEnabledReactions: () => self.conferenceFeatures.isEnabledReactions,
    hasEnabledSurfo: () => self.conferenceFeatures.isEnabledSurfo,
    hasEnabledWhiteboard: () => self.conferenceFeatures.isEnabledWhiteboard,
    getConferenceSettings: () => self.conferenceSettings,
    getStopTime: () => self.conferenceSettings.stopTime,
    hasEnabledStream: () => self.conferenceSettings.isEnabledStream,
    hasRecordingConference: () => self.conferenceSettings.recording,
    hasShutdown: () => self.conferenceSettings.isShutdown,
    hasTemporaryConference: () => self.conferenceSettings.isTemporary,
  }))
  .actions((self) => ({
    // Clears both parts in one action, so observers see them go together.
    reset() {
      self.conferenceSettings.reset();
      self.conferenceFeatures.reset();
    },
  }));

/**
 * With no initial state the settings have no number and the features are idle.
 */
export const createConferenceSettingsAndFeatures = (initialState: SnapshotIn<typeof ConferenceModel> = {}) =>
  ConferenceModel.create(initialState);
