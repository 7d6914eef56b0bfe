import type { ConferenceRecord, EMosaics } from '@pelora/vcs-api';
import type { ComponentType } from 'react';

/** What the server says of a running conference. Whatever is missing takes its default. */
export type ConferenceSettingsValues = {
  number: string | number;
  mosaic?: string;
  recording?: boolean;
  isEnabledStream?: boolean;
  isTemporary?: boolean;
  isLecturerMode?: boolean;
  isShutdown?: boolean;
  stopTime?: number | null;
};

export interface ConferenceSettings {
  readonly number: number | undefined;
  readonly recording: boolean;
  readonly isEnabledStream: boolean;
  readonly isTemporary: boolean;
  readonly isLecturerMode: boolean;
  readonly mosaic: EMosaics;
  /** The server ends the conference at `stopTime`. */
  readonly isShutdown: boolean;
  /** In seconds since the epoch; zero for a conference without an end. */
  readonly stopTime: number;
  readonly isAvailable: boolean;
  readonly isCurrentLayoutAutoFocus: boolean;
  readonly isCurrentLayoutAutoEqual: boolean;
  set(values: ConferenceSettingsValues): void;
  reset(): void;
  /** Another conference begins with the defaults; the same one keeps what is known of it. */
  setNumber(number: number): void;
  setIsTemporary(isTemporary: boolean): void;
  /**
   * This and the next four note a change that the server has accepted. Without that, a poll could not tell of somebody
   * who has undone it meanwhile: it would bring the same values as the one before.
   */
  setRecording(recording: boolean): void;
  enableLecturerMode(): void;
  disableLecturerMode(): void;
  setMosaicAutoFocus(): void;
  setMosaicAutoEqual(): void;
}

export type ConferenceFeatureFlags = {
  readonly isEnabledReactions: boolean;
  readonly isEnabledWatermarkVideo: boolean;
  readonly isEnabledRequestWord: boolean;
  readonly isEnabledWhiteboard: boolean;
  readonly isEnabledSurfo: boolean;
};

/** Each is false until the server has said otherwise, and again after a request that failed. */
export interface ConferenceFeatures extends ConferenceFeatureFlags {
  /** The server has answered, and said no. */
  readonly isDisabledWhiteboardByServer: boolean;
  readonly isIdleRequestStatus: boolean;
  readonly isSuccessRequestStatus: boolean;
  readonly isFailRequestStatus: boolean;
  setWithSyncedStatus(flags: ConferenceFeatureFlags): void;
  setFailStatus(): void;
  resetStatus(): void;
  reset(): void;
}

/** Settings and features of the conference that one connection is in. */
export interface ConferenceStore {
  readonly conferenceSettings: ConferenceSettings;
  readonly conferenceFeatures: ConferenceFeatures;
  readonly isEnabledReactions: boolean;
  hasEnabledRequestWord(): boolean;
  hasEnabledReactions(): boolean;
  hasEnabledSurfo(): boolean;
  hasEnabledWhiteboard(): boolean;
  hasEnabledStream(): boolean;
  hasRecordingConference(): boolean;
  hasShutdown(): boolean;
  hasTemporaryConference(): boolean;
  /** They keep their last values after the call. */
  getConferenceSettings(): ConferenceSettings;
  /** Zero for a conference without an end. */
  getStopTime(): number;
  reset(): void;
}

/** Whoever has changed a conference offers a request, and its settings are read again at once. */
export type ConferenceSettingsSignal = {
  offerRequest(): void;
  onOfferRequest(handler: () => void): () => void;
};

/** The conference of the user's call, or that of the watched stream. */
export type ToolbarKind = 'conference' | 'stream';

/** The buttons that other features have in a moderator's toolbar. Each decides itself whether it shows. */
export type ModeratorToolbarSlots = { ConferenceSettingsButton: ComponentType; RemoteBrowserButton: ComponentType };

export type TemporaryConferenceParameters = { data: { participants: string[]; description: string; active?: boolean } };
export type CreatedTemporaryConference = { conference: string } & Pick<
  ConferenceRecord['settings'],
  'pin' | 'openConference'
>;
export type CalledTemporaryConference = { conference: string; participants: string[]; serverUrl: string };

/** Only the newest request counts. A cancelled one rejects with a cancel error, and shows nothing. */
export type TemporaryConferenceRequester<Result> = {
  request(parameters: TemporaryConferenceParameters): Promise<Result>;
  cancelRequest(): void;
};
