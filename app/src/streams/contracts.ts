export interface StreamItem {
  readonly id: string;
  /** The number of its conference. */
  readonly number: string;
  readonly description: string;
  /** When it began, in ms since the epoch. */
  readonly time: number;
  readonly onlineViewers: number;
}

/** The webcasts that the server offers, and the one being watched. */
export interface StreamsStore {
  readonly allStreams: readonly StreamItem[];
  readonly isEmptyStreams: boolean;
  readonly isActiveStream: boolean;
  readonly activeStream: StreamItem | undefined;
  activateStream(id: string): void;
  deactivateStream(): void;
}
