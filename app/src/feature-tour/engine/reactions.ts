/*
 * Connects the tour's state to the outside: the page, the core API and the loading of data.
 * Reactions on the page derive a subject from the state and subscribe for it, and what they hear
 * goes back as a navigation action or a change of the blocker. That change alters the subjects in
 * turn: a blocker found in the layout is next watched for its removal, which lifts the block. The
 * others pass on requests, excluded steps, load errors and whether the tour is over.
 */
import { StoreReaction, SyncWithRetryReaction } from '@pelora/framework';
import { autorun, reaction, when } from 'mobx';

import type { CatalogStep, TourCoreApi, TourServerApi } from '../contracts';
import type { DomLayoutObserver, LayoutReading } from '../page/DomLayoutObserver';
import type { FeatureTourInstance } from './FeatureTourData';
import type { FeatureTourNavigateAction } from './FeatureTourNavigateAction';

export type TourDependencies = {
  coreApi: TourCoreApi;
  serverApi: TourServerApi;
  domLayoutObserver: Pick<
    DomLayoutObserver,
    'observeClicks' | 'observeLayout' | 'subscribeUnmountItemByTestId' | 'tryClickOnNestedButton'
  >;
};

type Context = {
  instance: FeatureTourInstance;
  dependencies: TourDependencies;
  executableActions: { navigate: FeatureTourNavigateAction };
};

/**
 * The disposer that `when` returns ends only the waiting. The subscription is made later, so its
 * own end has to go through `addDisposer`.
 */
export class ExcludedStepsSubscriber extends StoreReaction<Context> {
  protected run() {
    const { coreApi } = this.dependencies;
    return when(
      () => this.instance.isSynced,
      () => this.addDisposer(coreApi.subscribeExcludedSteps(this.executableActions.navigate.executeExclude)),
    );
  }
}

/** Holds one subscription to the page for as long as its subject stays the same, and none without a subject. */
abstract class DomSubscriptionReaction<Subject> extends StoreReaction<Context> {
  /**
   * Tracked by MobX and compared by identity: a getter that built a new array or object at each
   * change would renew the subscription every time.
   */
  protected abstract getSubject(): Subject | undefined;
  /**
   * Runs outside the tracking, so state read directly in here does not renew the subscription when
   * it changes.
   */
  protected abstract subscribe(subject: Subject): () => void;

  protected run() {
    let unsubscribe: (() => void) | undefined;
    const stop = reaction(
      () => this.getSubject(),
      (subject) => {
        unsubscribe?.();
        unsubscribe = subject === undefined ? undefined : this.subscribe(subject);
      },
      { fireImmediately: true },
    );
    return () => {
      stop();
      // Stopping the reaction does not run its effect again, so the last subscription must be
      // ended by hand.
      unsubscribe?.();
    };
  }
}

export class ClickNavigationReaction extends DomSubscriptionReaction<CatalogStep> {
  protected getSubject() {
    const step = this.instance.data.currentCatalogStep;
    return step?.clickNavigation?.length ? step : undefined;
  }

  protected subscribe({ clickNavigation = [] }: CatalogStep) {
    const testIds = clickNavigation.map(({ testId }) => testId);
    return this.dependencies.domLayoutObserver.observeClicks(testIds, (clicked) => {
      const entry = clickNavigation.find(({ testId }) => testId === clicked);
      if (entry) this.executableActions.navigate.executeClick(entry);
    });
  }
}

/**
 * Judges all elements of one identifier together, and the two conditions may be met by different
 * elements. An empty list never blocks, nor does one whose elements all lie inside the container.
 */
const isBlocking = (elements: LayoutReading[number]) =>
  elements.some(({ isInsideContainer }) => !isInsideContainer) &&
  elements.some(({ isVisible, containsContent }) => isVisible && !containsContent);

export class BlockerAppearanceReaction extends DomSubscriptionReaction<string[]> {
  protected getSubject() {
    const { isActive, blocker } = this.instance.data;
    // During a pause there is no subject, so the layout is not read until the tour resumes.
    return isActive && !blocker.isPaused && blocker.blockerIds.length > 0 ? blocker.blockerIds : undefined;
  }

  protected subscribe(testIds: string[]) {
    const { data } = this.instance;
    const contentTestIds = data.getCatalogSteps().flatMap(({ targetIds }) => targetIds);
    return this.dependencies.domLayoutObserver.observeLayout(
      () => ({ testIds, contentTestIds, containerTestIds: data.getActiveTargetIds() }),
      (reading) => {
        // The reading has the order of `testIds`, so the index leads back to the identifier: if
        // only the second of two blocks, index 1 is found. With several, the first wins.
        const index = reading.findIndex(isBlocking);
        if (index >= 0) data.blocker.setActiveBlocker(testIds[index]);
      },
    );
  }
}

export class BlockerRemovalReaction extends DomSubscriptionReaction<string> {
  protected getSubject() {
    return this.instance.data.blocker.activeBlocker?.id;
  }

  protected subscribe(testId: string) {
    // If no element carries the identifier any more, this is called during the subscription
    // itself, and the block ends at once.
    const resume = () => this.instance.data.blocker.setActiveBlocker(undefined);
    return this.dependencies.domLayoutObserver.subscribeUnmountItemByTestId(testId, resume);
  }
}

export class FeatureTourDataSync extends SyncWithRetryReaction<Context> {
  constructor(context: Context) {
    super(context, { maxRetryCount: 0 });
  }

  protected override run() {
    this.dependencies.coreApi.hideAllNotifications?.();
    return super.run();
  }

  protected override handleError(error: unknown) {
    // An aborted load stops here, before the base handler and the error report.
    if (this.dependencies.serverApi.hasAbortedError(error)) return;
    super.handleError(error);
    this.dependencies.coreApi.showFailedToLoadData(error);
  }
}

export class FullTourRequestReaction extends StoreReaction<Context> {
  protected run() {
    return this.dependencies.coreApi.onFullTourRequested(this.executableActions.navigate.executeStartFullTour);
  }
}

export class ProgressReporter extends StoreReaction<Context> {
  protected run() {
    // Before the instance is ready this reports false, so a tour that has not loaded yet does not
    // pass for one that is over.
    return autorun(() => this.dependencies.coreApi.reportIsOver(this.instance.isReady && !this.instance.data.isActive));
  }
}
