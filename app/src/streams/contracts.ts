import type { ConferenceSettings } from '../live-conference';

export type Resolution = 'Auto' | '1080p' | '720p' | '360p' | '240p';

/** What the server tells of a stream. */
export interface StreamFields {
  readonly id: string;
  /** The number of its conference. */
  readonly number: string;
  readonly description: string;
  /** Address of a picture, or the empty text. */
  readonly preview: string;
  /** Address of its playlist, or the empty text. */
  readonly src: string;
  /** When it began, in ms since the epoch. */
  readonly time: number;
  readonly duration: number;
  /** How many watch it. */
  readonly online: number;
}

export interface StreamItem extends StreamFields {
  /** In the order of the player's levels. */
  readonly availableResolutions: readonly Resolution[];
  readonly availableResolutionsReversed: readonly Resolution[];
  readonly currentResolution: Resolution;
  /** Among all levels of the player, also those that aren't offered; -1 leaves the choice to it. */
  readonly currentResolutionIndex: number;
  setResolutions(levels: readonly { height: number }[]): void;
  setCurrentResolution240(): void;
  setCurrentResolution360(): void;
  setCurrentResolution720(): void;
  setCurrentResolution1080(): void;
  setCurrentResolutionAuto(): void;
}

/** The webcasts that the server offers, and the one being watched. */
export interface StreamsStore {
  readonly isNotAvailable: boolean;
  readonly isRequested: boolean;
  readonly isAvailable: boolean;
  readonly allStreams: readonly StreamItem[];
  readonly isEmptyStreams: boolean;
  readonly isActiveStream: boolean;
  readonly activeStream: StreamItem | undefined;
  readonly awaitedStreamId: string | undefined;
  readonly hasPrevStream: boolean;
  readonly hasNextStream: boolean;
  /** A pause outlasts a change of stream, as the next one does, but neither the end of a stream nor of the visit. */
  readonly isPlaying: boolean;
  readonly isOnAir: boolean;
  /** Whether the conference of the watched stream has its webcast turned on. */
  hasEnabledStream(): boolean;
  /** Those of the watched stream's conference. */
  readonly conferenceSettings: ConferenceSettings;
  setRequested(): void;
  setAvailableAndUpdateStreams(streams: readonly StreamFields[]): void;
  setNotAvailableAndResetStreams(): void;
  activateStream(id: string): void;
  /** Watches it now, or else as soon as the next list has it. */
  awaitStream(id: string): void;
  deactivateStream(): void;
  toPrev(): void;
  toNext(): void;
  play(): void;
  /** `isAtEnd`: by itself, because the stream is over. */
  pause(isAtEnd?: boolean): void;
  watchLive(): void;
  watchPlayBack(): void;
}
