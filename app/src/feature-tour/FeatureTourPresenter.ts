/*
 * Turns the engine's public API into what the tour's view needs: its getters, the current arrival
 * at a step, and callbacks that lead back to the engine's actions.
 */
import { PropsViewBuilder } from '@pelora/framework';
import { computed } from 'mobx';

import { executeAction } from '../shared';
import type { CatalogStep } from './contracts';
import type { FeatureTourEngine } from './engine/FeatureTourEngine';

/** One arrival at a step. With origin "click" the user has opened it, so there is nothing to prepare. */
export type StepEntry = { step: CatalogStep; origin: 'click' | 'tour' };
export type TourView = ReturnType<FeatureTourPresenter['createPropsView']>;

export class FeatureTourPresenter extends PropsViewBuilder<FeatureTourEngine> {
  createPropsView() {
    const { state, executableActions } = this.store;
    const { navigate, openPreparationTarget } = executableActions;
    // While it is observed, the computed returns the same entry object until the step or the
    // outcome changes, so redrawing doesn't look like a new arrival.
    const entry = computed((): StepEntry | undefined => {
      const step = state.getCurrentStep();
      const outcome = navigate.getSelectionOutcome();
      // The ids must match as well: if a click chose "a" but the current step is now "b", the
      // origin is "tour".
      return step && { step, origin: outcome?.command === 'click' && outcome.stepId === step.id ? 'click' : 'tour' };
    });
    return {
      ...state,
      getStepEntry: () => entry.get(),
      openTarget: (testIds: readonly string[]) => executeAction(openPreparationTarget, testIds),
      applyTourEvent: navigate.executeTourEvent,
      onRecoveryExpired: navigate.executeRecoveryExpired,
    };
  }
}
