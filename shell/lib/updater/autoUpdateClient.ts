import type { EventEmitter } from 'node:events';

export interface UpdateInfo {
  version: string;
}

export interface AutoUpdateEvents {
  'update-available': [update: UpdateInfo];
  'update-not-available': [];
  'update-cancelled': [];
  /** Without a listener it becomes an uncaught exception. */
  error: [error: Error];
  /** `percent` goes from 0 to 100. */
  'download-progress': [progress: { percent: number }];
}

/** Finds, fetches and installs newer versions of the client. */
export interface AutoUpdateClient extends EventEmitter<AutoUpdateEvents> {
  /** Throws when it can't use the feed. */
  setFeedURL(url: string): void;
  /** What came of it is told by the events; a failure rejects as well. */
  checkForUpdates(): Promise<unknown>;
  /** Fetches what the last check found. */
  downloadUpdate(): Promise<unknown>;
  /** Installs what was downloaded, once the client has ended. */
  quitAndInstall(): void;
}
