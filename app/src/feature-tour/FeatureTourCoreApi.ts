/*
 * Connects the tour to the application around it: notifications, load errors, the call state and
 * requests for the full tour. Each subscriber to exclusions hears which steps can't be shown, at
 * once, whenever a call starts or ends, and again after a full tour has been requested. The set of
 * listeners exists for that last case, in which the call state itself doesn't change.
 */
import { createDebugLogger } from '@pelora/features';
import { reaction, runInAction } from 'mobx';

import type { TourCoreApi } from './contracts';
import { collectStepTestIds, type DefinitionTables } from './steps/buildFeatureTourCatalog';

export type TourHost = DefinitionTables & {
  notificator: { featureTour: { hideAll(): unknown; notifications: { showUnavailable: { show(): unknown } } } };
  onLoadError: (error: unknown) => void;
  onFullTourRequested: (callback: () => void) => () => void;
  hasCallActive: () => boolean;
  onChangeIsOver?: (isOver: boolean) => void;
};

type ExclusionListener = (ids: readonly string[]) => void;

const logFeatureTour = createDebugLogger('FeatureTour');

/**
 * Awaiting inside the try catches a synchronous throw as well as a rejected promise, so callers
 * may drop the result and a failed notification never disturbs the tour.
 */
async function notify(command: () => unknown): Promise<void> {
  try {
    await command();
  } catch (error) {
    logFeatureTour('failed to notify', error);
  }
}

export class FeatureTourCoreApi implements TourCoreApi {
  private readonly exclusionListeners = new Set<ExclusionListener>();

  constructor(private readonly host: TourHost) {}

  showTourUnavailable(): void {
    void notify(() => this.host.notificator.featureTour.notifications.showUnavailable.show());
  }

  hideAllNotifications(): void {
    void notify(() => this.host.notificator.featureTour.hideAll());
  }

  showFailedToLoadData(error: unknown): void {
    this.host.onLoadError(error);
  }

  reportIsOver(isOver: boolean): void {
    this.host.onChangeIsOver?.(isOver);
  }

  getUnavailableSteps(): string[] {
    // Steps for the time before a call can't be shown during one. Without a call the list is
    // empty.
    return this.host.hasCallActive() ? collectStepTestIds(this.host.beforeCallStepDefinitions) : [];
  }

  subscribeExcludedSteps(listener: ExclusionListener): () => void {
    this.exclusionListeners.add(listener);
    const stop = reaction(
      () => this.host.hasCallActive(),
      (isActive, wasActive) => {
        // On the immediate first run wasActive is undefined, so this is false and the listener
        // gets the present list. When a call ends, the in-call steps are reported instead, since
        // their screens go with it.
        const hasEnded = wasActive && !isActive;
        listener(hasEnded ? collectStepTestIds(this.host.inCallStepDefinitions) : this.getUnavailableSteps());
      },
      { fireImmediately: true },
    );
    return () => {
      this.exclusionListeners.delete(listener);
      stop();
    };
  }

  onFullTourRequested(callback: () => void): () => void {
    return this.host.onFullTourRequested(() =>
      runInAction(() => {
        callback();
        for (const listener of this.exclusionListeners) listener(this.getUnavailableSteps());
      }),
    );
  }
}
