/*
 * Joins the source poller to the media devices store and to the shell. Poller events become store
 * updates: a start writes "requested", an answer writes the sources with "synced", and a stop or
 * failure writes "not-synced". In the other direction, a change of the selected id in the store is
 * reported to the shell. Once destroyed, the controller refuses further calls with an error,
 * except a repeated `destroy`.
 */
import { createFeatureLogger } from '@pelora/features';

import type { DesktopSource, MediaDevices, ScreenShareSourcesUpdate } from '../../media-devices';
import type { DesktopCapture, DesktopSourceType, ThumbnailSize } from '../contracts';
import { SelectedSourceReporter } from './SelectedSourceReporter';
import { SourcesDesktopRequester } from './SourcesDesktopRequester';

type Options = {
  desktopCapture: DesktopCapture;
  mediaDevicesStore: MediaDevices;
  types?: DesktopSourceType[];
  thumbnailSize: ThumbnailSize;
  lostSourceDelay?: number;
  requestSourcesInterval?: number;
};

const log = createFeatureLogger('ScreenSourcesController');

/** Keeps the polled sources in the media devices store, and tells the shell which one the user has chosen. */
export class ScreenSourcesController {
  private readonly store: MediaDevices;
  private readonly poller: SourcesDesktopRequester;
  private readonly reporter = new SelectedSourceReporter();
  /**
   * Undefined until the first start or stop, so a stop that comes first still reaches the poller
   * and writes "not-synced". After that, repeated calls of the same kind do nothing.
   */
  private isStarted: boolean | undefined;
  private isDestroyed = false;

  constructor({ desktopCapture, mediaDevicesStore, types = [], requestSourcesInterval, ...options }: Options) {
    this.store = mediaDevicesStore;
    // The spread takes over own properties only, so `getSources` and `subscribeHighLoad` must be
    // such properties of `desktopCapture`. An undefined interval or delay falls back to the
    // poller's default.
    this.poller = new SourcesDesktopRequester({
      ...desktopCapture,
      ...options,
      types,
      requestInterval: requestSourcesInterval,
    });
    this.poller.on('started', this.handleStarted);
    this.poller.on('stopped', this.handleStopped);
    this.poller.on('received', this.handleReceived);
    this.reporter.subscribe({
      getSourceId: () => mediaDevicesStore.state.mediaSharing.getScreenSources().selectedSourceId,
      onChangeSource: (sourceId) => desktopCapture.reportSourceChanged(sourceId),
    });
  }

  startPolling(): void {
    this.assertAlive();
    if (this.isStarted === true) return;
    this.isStarted = true;
    this.poller.startRequestSources();
  }

  stopPolling(): void {
    this.assertAlive();
    if (this.isStarted === false) return;
    this.isStarted = false;
    this.poller.stopRequestSources();
  }

  /** One request outside the rhythm of the polling. */
  async requestSources(): Promise<DesktopSource[] | undefined> {
    this.assertAlive();
    // A single request makes the poller emit no "started", so the status is written here.
    this.handleStarted();
    try {
      // Without `notifyIfUnchanged`, an answer with no newcomer could bring no "received" and
      // leave the status at "requested".
      return await this.poller.requestSources({ isForceUpdate: false, notifyIfUnchanged: true });
    } catch (error) {
      log('request failed', error);
      throw error;
    }
  }

  forceUpdateSources(): void {
    this.assertAlive();
    this.poller.forceUpdateSources();
  }

  replaceSourceTypes(types: DesktopSourceType[]): void {
    this.assertAlive();
    // The new types count from the next request on; this call does not make one.
    this.poller.replaceTypes(types);
  }

  destroy(): void {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    this.reporter.unsubscribe();
    // The listeners go before the poller stops, so its last "stopped" no longer writes to the
    // store.
    this.poller.off('started', this.handleStarted);
    this.poller.off('stopped', this.handleStopped);
    this.poller.off('received', this.handleReceived);
    this.poller.stopRequestSources();
  }

  private readonly handleStarted = () => this.write({ status: 'requested' });
  private readonly handleStopped = () => this.write({ status: 'not-synced' });
  private readonly handleReceived = (sources: DesktopSource[]) => this.write({ sources, status: 'synced' });

  private write(update: ScreenShareSourcesUpdate): void {
    this.store.executableActions.replaceScreenShareSources.execute(update);
  }

  private assertAlive(): void {
    if (this.isDestroyed) throw new Error('ScreenSourcesController is destroyed');
  }
}
