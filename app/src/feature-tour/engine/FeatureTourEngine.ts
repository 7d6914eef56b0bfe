/*
 * Assembles the tour's store from its data model, navigation service, actions and reactions, and
 * returns only its public API. The view reads the tour through the getters given here and changes
 * it through the executable actions, while the reactions work on the same context from within.
 * Each call makes a model of its own, so whoever creates an engine must also destroy it, as
 * FeatureTour does in its effect's cleanup.
 */
import { actionOf, Store } from '@pelora/framework';
import { isAlive } from 'mobx-state-tree';

import { FeatureTourModel, type FeatureTourInstance } from './FeatureTourData';
import { FeatureTourNavigateAction } from './FeatureTourNavigateAction';
import { FeatureTourNavigationService } from './FeatureTourNavigationService';
import {
  BlockerAppearanceReaction,
  BlockerRemovalReaction,
  ClickNavigationReaction,
  ExcludedStepsSubscriber,
  FeatureTourDataSync,
  FullTourRequestReaction,
  ProgressReporter,
  type TourDependencies,
} from './reactions';

/**
 * Derived from the factory, so a getter or action added below reaches the view's types by itself.
 */
export type FeatureTourEngine = ReturnType<typeof createFeatureTourEngine>;

/**
 * Clicks in the page without touching the queue or the current step.
 */
const openPreparationTarget = actionOf(
  ({ dependencies }: { instance: FeatureTourInstance; dependencies: TourDependencies }, testIds: readonly string[]) =>
    dependencies.domLayoutObserver.tryClickOnNestedButton(testIds),
);

/** Which step is shown, which come next, and whether a dialog is in the way. It remembers nothing of earlier tours. */
export function createFeatureTourEngine(dependencies: TourDependencies) {
  return new Store((): FeatureTourInstance => FeatureTourModel.create(), {
    dependencies,
    services: { navigation: ({ instance }) => new FeatureTourNavigationService({ instance }) },
    executableActionFactories: {
      openPreparationTarget,
      navigate: (context) => new FeatureTourNavigateAction(context),
    },
    reactions: [
      (context) => new ExcludedStepsSubscriber(context),
      (context) => new ClickNavigationReaction(context),
      (context) => new BlockerAppearanceReaction(context),
      (context) => new BlockerRemovalReaction(context),
      (context) => new FeatureTourDataSync(context),
      (context) => new FullTourRequestReaction(context),
      (context) => new ProgressReporter(context),
    ],
    // Functions and not values, because FeatureTourPresenter spreads this object: a plain value
    // would be read once and then go stale.
    instanceToPublicAPI: ({ data }) => ({
      // The view is still there for a moment after the store's end.
      getQueuedSteps: () => (isAlive(data) ? data.getQueuedSteps() : []),
      // Undefined means to the view that the tour is over, and a destroyed store gives the same
      // answer.
      getCurrentStep: () => (isAlive(data) ? data.currentCatalogStep : undefined),
      getCurrentIndex: () => (isAlive(data) ? data.currentIndex : 0),
      hasPaused: () => isAlive(data) && data.blocker.isPaused,
    }),
  }).getPublicAPI();
}
