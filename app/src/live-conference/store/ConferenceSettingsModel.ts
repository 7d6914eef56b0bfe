/*
 * Holds the settings of one conference and the actions that change them, whether from a whole
 * server record or one by one from the client. The number decides whom the values belong to:
 * taking another number drops the rest, and having none means that no settings are available.
 * Server records are first mapped to the client's field names, and missing values become defaults
 * when they are stored.
 */
import { type ConferenceRecord, EMosaics } from '@pelora/vcs-api';
import { applySnapshot, types } from 'mobx-state-tree';

import type { ConferenceSettingsValues } from '../contracts';

const MOSAICS = Object.values(EMosaics);

/** The server has more layouts than the client offers. They all count as the automatic one. */
const toMosaic = (code: string | undefined) => MOSAICS.find((known: string) => known === code) ?? EMosaics.MOSAIC_AUTO;

export const ConferenceSettingsModel = types
  .model('ConferenceSettings', {
    number: types.maybe(types.number),
    recording: false,
    isEnabledStream: false,
    isTemporary: false,
    isLecturerMode: false,
    mosaic: types.optional(types.enumeration<EMosaics>('EMosaics', MOSAICS), EMosaics.MOSAIC_AUTO),
    isShutdown: false,
    stopTime: 0,
  })
  .views((self) => ({
    get isAvailable() {
      return self.number !== undefined;
    },
    get isCurrentLayoutAutoFocus() {
      return self.mosaic === EMosaics.MOSAIC_AUTO_FOCUS;
    },
    get isCurrentLayoutAutoEqual() {
      return self.mosaic === EMosaics.MOSAIC_AUTO_EQUAL;
    },
  }))
  .actions((self) => ({
    // Replaces all the fields: what the values leave out goes to its default and doesn't keep the
    // former value. A null stop time becomes 0.
    set(values: ConferenceSettingsValues) {
      self.number = Number(values.number);
      self.recording = values.recording ?? false;
      self.isEnabledStream = values.isEnabledStream ?? false;
      self.isTemporary = values.isTemporary ?? false;
      self.isLecturerMode = values.isLecturerMode ?? false;
      // The enumeration rejects codes that it doesn't list, so the raw one can't be assigned
      // directly.
      self.mosaic = toMosaic(values.mosaic);
      self.isShutdown = values.isShutdown ?? false;
      self.stopTime = values.stopTime ?? 0;
    },
    // Also clears the number, which makes the settings unavailable.
    reset() {
      applySnapshot(self, {});
    },
    setNumber(number: number) {
      // Moving from 42 to 43 leaves just the number 43 and defaults. Setting 42 again changes
      // nothing, so values known before the first answer survive.
      if (number !== self.number) applySnapshot(self, { number });
    },
    setIsTemporary(isTemporary: boolean) {
      self.isTemporary = isTemporary;
    },
    setRecording(recording: boolean) {
      self.recording = recording;
    },
    enableLecturerMode() {
      self.isLecturerMode = true;
    },
    disableLecturerMode() {
      self.isLecturerMode = false;
    },
    setMosaicAutoFocus() {
      self.mosaic = EMosaics.MOSAIC_AUTO_FOCUS;
    },
    setMosaicAutoEqual() {
      self.mosaic = EMosaics.MOSAIC_AUTO_EQUAL;
    },
  }));

/**
 * The layout and the shutdown flag come from the nested settings, which must therefore be present
 * in the record.
 */
export const mapServerConferenceToSettings = (record: ConferenceRecord): ConferenceSettingsValues => ({
  number: record.number,
  recording: record.recording,
  isEnabledStream: record.webcast,
  isTemporary: record.temporary,
  isLecturerMode: record.lecturerMode,
  stopTime: record.stopTime,
  mosaic: record.settings.mosaic,
  isShutdown: record.settings.shutdown,
});
