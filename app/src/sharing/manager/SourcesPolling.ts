/*
 * Drives the polling of screen sources and, where supported, a follower of the PowerPoint source.
 * The start method records that polling is wanted, and evaluate turns the wish into polling only
 * while the watcher reports no active share; the watcher calls evaluate again on each of its
 * events. The follower is not bound to that check: it runs from a start that includes windows
 * until the next start, stop or destroy.
 */
import type { DesktopSourceType, MediaSharingDependencies } from '../contracts';
import { PowerPointSourceFollower, WINDOW_SOURCE_TYPES } from '../sources/PowerPointSourceFollower';
import { ScreenSourcesController } from '../sources/ScreenSourcesController';
import { SourcesDesktopRequester } from '../sources/SourcesDesktopRequester';
import { runLogged } from './runSharingCommand';
import { ShareActivityWatcher } from './ShareActivityWatcher';

const DEFAULT_THUMBNAIL_SIZE = { height: 128, width: 256 };

/** Lists the sources while that is wanted and nothing is presented. A slide show is looked for during a share too. */
export class SourcesPolling {
  private readonly controller: ScreenSourcesController;
  private readonly follower: PowerPointSourceFollower | undefined;
  private readonly activity: ShareActivityWatcher;
  /**
   * The wish outlasts a share: polling halts while one is active and resumes through evaluate
   * afterwards, unless stop was called in between.
   */
  private isWanted = false;

  constructor(private readonly dependencies: MediaSharingDependencies) {
    const { mediaDevicesStore, desktopCapture, lostSourceDelay, requestSourcesInterval } = dependencies;
    const common = { lostSourceDelay, thumbnailSize: dependencies.thumbnailSize ?? DEFAULT_THUMBNAIL_SIZE };
    this.controller = new ScreenSourcesController({
      ...common,
      desktopCapture,
      mediaDevicesStore,
      requestSourcesInterval,
    });
    // Without this support the follower stays undefined and the optional calls to it do nothing.
    if (dependencies.isSupportedWindowsSources) {
      const params = { ...desktopCapture, ...common, requestInterval: requestSourcesInterval };
      this.follower = new PowerPointSourceFollower(
        new SourcesDesktopRequester({ ...params, types: WINDOW_SOURCE_TYPES }),
      );
    }
    this.activity = new ShareActivityWatcher(dependencies.shareActivity);
    this.activity.subscribe({ onAvailable: this.evaluate, onNotAvailable: this.evaluate });
  }

  start(types: DesktopSourceType[]): void {
    // Ends the follower's earlier subscription, so a second start does not subscribe on top of the
    // first, and a start without 'window' leaves nothing followed.
    this.stop();
    this.isWanted = true;
    this.controller.replaceSourceTypes(types);
    this.evaluate();
    if (!types.includes('window')) return;
    const { state, executableActions } = this.dependencies.mediaDevicesStore;
    this.follower?.subscribe({
      getSelectedSource: () => {
        // Read at each call, so a later change of selection is seen. The result is undefined when
        // the selected id is in neither list.
        const { entireScreens, windows, selectedSourceId } = state.mediaSharing.getScreenSources();
        return [...entireScreens, ...windows].find(({ id }) => id === selectedSourceId);
      },
      onChange: ({ powerPointSource }) => runLogged(executableActions.setScreenSharePrioritySource, powerPointSource),
    });
  }

  stop(): void {
    this.isWanted = false;
    this.controller.stopPolling();
    this.follower?.unsubscribe();
  }

  forceUpdate(): void {
    this.controller.forceUpdateSources();
    this.follower?.refreshSelectedWindow();
  }

  destroy(): void {
    // The watcher goes first because isWanted may still be true, and a late event would otherwise
    // start polling on a destroyed controller.
    this.activity.unsubscribe();
    this.follower?.unsubscribe();
    this.controller.destroy();
  }

  private readonly evaluate = () => {
    if (this.isWanted && !this.activity.hasActiveShare()) this.controller.startPolling();
    else this.controller.stopPolling();
  };
}
