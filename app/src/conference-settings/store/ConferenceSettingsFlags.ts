/*
 * Holds the on/off settings of a conference, all off until a record is loaded. The setters change
 * one flag at a time for the user, while setAllSettings overwrites the whole set from a loaded
 * record.
 */
import type { ConferenceSettings } from '@pelora/vcs-api';
import { types } from 'mobx-state-tree';

export const ConferenceSettingsFlags = types
  .model('ConferenceSettingsFlags', {
    openConference: false,
    shutdown: false,
    showSelfVideo: false,
    partsWithoutVideo: false,
    displayWatermark: false,
  })
  .actions((self) => ({
    setOpenConference(isOn: boolean) {
      self.openConference = isOn;
    },
    setShutdown(isOn: boolean) {
      self.shutdown = isOn;
    },
    setShowSelfVideo(isOn: boolean) {
      self.showSelfVideo = isOn;
    },
    setPartsWithoutVideo(isOn: boolean) {
      self.partsWithoutVideo = isOn;
    },
    setDisplayWatermark(isOn: boolean) {
      self.displayWatermark = isOn;
    },
    // A flag that is absent becomes false and does not keep its former value: { shutdown: true }
    // turns the other four off.
    setAllSettings(settings: Partial<ConferenceSettings>) {
      self.openConference = settings.openConference ?? false;
      self.shutdown = settings.shutdown ?? false;
      self.showSelfVideo = settings.showSelfVideo ?? false;
      self.partsWithoutVideo = settings.partsWithoutVideo ?? false;
      self.displayWatermark = settings.displayWatermark ?? false;
    },
  }));
