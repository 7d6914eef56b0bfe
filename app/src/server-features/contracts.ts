/** What the current server is new enough for. Nothing is available before that very server has told its version. */
export interface ServerFeatures {
  /** A moderator may change the caption on a participant's picture. */
  hasAvailableChangeWatermark: () => boolean;
  hasAvailableConferenceEditor: () => boolean;
}

/** Whether the user may create and edit conferences: signed in, at a server that can do it. */
export interface ConferenceEditorCapability {
  readonly isAvailableConferenceEditor: boolean;
  hasAvailableConferenceEditor: () => boolean;
  /** Follows the two from now on. Returns the end of that. */
  connect: (inputs: { hasRegularAuthorization: () => boolean; hasEditorCapability: () => boolean }) => () => void;
}
