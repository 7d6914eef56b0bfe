export interface ConferenceSettings {
  readonly isAvailable: boolean;
  readonly isTemporary: boolean;
}

/** Each is false until the server has said otherwise. */
export interface ConferenceFeatures {
  readonly isEnabledWatermarkVideo: boolean;
}

/** Settings and features of the conference that one connection is in. */
export interface ConferenceStore {
  readonly conferenceSettings: ConferenceSettings;
  readonly conferenceFeatures: ConferenceFeatures;
  hasEnabledRequestWord(): boolean;
  hasEnabledReactions(): boolean;
  hasEnabledSurfo(): boolean;
  hasEnabledWhiteboard(): boolean;
  hasEnabledStream(): boolean;
  hasRecordingConference(): boolean;
  hasShutdown(): boolean;
  hasTemporaryConference(): boolean;
  /** Zero for a conference without an end. */
  getStopTime(): number;
}
