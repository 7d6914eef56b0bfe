/*
 * Holds the tour's state: a catalog of known steps, a queue of step ids, the current step and the
 * overlay that pauses the tour. Filling or starting a tour builds the queue, and the navigation
 * actions then move the current step along it or drop steps from it. While the queue has steps,
 * one of them is current; when none is left, the tour is over. Each move returns a result that
 * tells whether it has just ended the tour.
 */
import { createSyncedDataModel } from '@pelora/framework';
import { type Instance, types } from 'mobx-state-tree';

import type { CatalogStep, TourState } from '../contracts';

/**
 * isComplete is true only for the move that ends an active tour. The model itself leaves selection
 * unset.
 */
export type NavigationResult = { isComplete: boolean; selection?: { stepId: string } };
export const EMPTY_RESULT: NavigationResult = { isComplete: false };

const TourStepRef = types.model('TourStepRef', { id: types.identifier });
const TourBlocker = types.model('TourBlocker', { id: types.identifier });

/**
 * Duplicates are removed because identifiers must be unique within the tree.
 */
const toReferences = (ids: Iterable<string>) => [...new Set(ids)].map((id) => ({ id }));

/** The overlays that pause the tour, the most important first. */
const TourBlockerState = types
  .model('TourBlockerState', { blockers: types.array(TourBlocker), activeBlocker: types.safeReference(TourBlocker) })
  .views((self) => ({
    get isPaused() {
      return self.activeBlocker !== undefined;
    },
    get blockerIds() {
      return self.blockers.map(({ id }) => id);
    },
  }))
  .actions((self) => ({
    fill(ids: readonly string[]) {
      self.blockers.replace(toReferences(ids).map((blocker) => TourBlocker.create(blocker)));
    },
    // An id that isn't among the blockers, or undefined, lifts the pause.
    setActiveBlocker(id: string | undefined) {
      self.activeBlocker = self.blockers.find((blocker) => blocker.id === id);
    },
  }));

const FeatureTourData = types
  .model('FeatureTourData', {
    queueSteps: types.array(TourStepRef),
    currentStep: types.safeReference(TourStepRef),
    blocker: types.optional(TourBlockerState, {}),
    /** A tour that the user has asked for hasn't shown a tooltip yet. */
    isCheckingTourAvailability: false,
  })
  .volatile(() => ({ catalogSteps: new Map<string, CatalogStep>() }))
  .views((self) => ({
    get currentStepId() {
      return self.currentStep?.id;
    },
    // The queue holds ids only; the step's content comes from the catalog.
    get currentCatalogStep() {
      return self.currentStep && self.catalogSteps.get(self.currentStep.id);
    },
    // Zero also stands for "no current step", so isActive has to tell the two apart.
    get currentIndex() {
      return self.currentStep ? self.queueSteps.indexOf(self.currentStep) : 0;
    },
    get isActive() {
      return self.currentStep !== undefined;
    },
    get queueStepIds() {
      return self.queueSteps.map(({ id }) => id);
    },
    get isEmptyCatalog() {
      return self.catalogSteps.size === 0;
    },
    getCatalogSteps: () => [...self.catalogSteps.values()],
    // Ids without a catalog entry are left out, because flatMap drops the empty array.
    getQueuedSteps: () => self.queueSteps.flatMap(({ id }) => self.catalogSteps.get(id) ?? []),
    getActiveTargetIds(): readonly string[] {
      return this.currentCatalogStep?.targetIds ?? [];
    },
  }))
  .actions((self) => {
    const findQueued = (stepId?: string) => self.queueSteps.find(({ id }) => id === stepId);

    // Starts at the given step if it is queued, otherwise at the first. An empty list leaves no
    // current step, and the pause is lifted with it.
    function setQueue(ids: Iterable<string>, currentId?: string): NavigationResult {
      self.currentStep = undefined;
      self.queueSteps.clear();
      self.queueSteps.push(...toReferences(ids));
      self.currentStep = findQueued(currentId) ?? self.queueSteps.at(0);
      if (!self.currentStep) self.blocker.setActiveBlocker(undefined);
      return EMPTY_RESULT;
    }
    function completeTour(): NavigationResult {
      // Ending a tour that is already over doesn't count as a completion, so it isn't reported
      // twice.
      if (!self.isActive) return EMPTY_RESULT;
      setQueue([]);
      return { isComplete: true };
    }
    function moveBack(): NavigationResult {
      if (self.currentIndex > 0) self.currentStep = self.queueSteps[self.currentIndex - 1];
      return EMPTY_RESULT;
    }
    // Removes the steps and moves on to the nearest kept one, counting from the current step. With
    // a, b, c, d queued and b current, skipping a and b makes c current and leaves c, d. If
    // nothing is kept from the current step on, the tour ends, even if earlier steps remain.
    function skipSteps(ids: readonly string[]): NavigationResult {
      const isKept = ({ id }: { id: string }) => !ids.includes(id);
      if (!self.isActive) return EMPTY_RESULT;
      const current = self.queueSteps.slice(self.currentIndex).find(isKept);
      if (!current) return completeTour();
      // Set before the queue shrinks: a safe reference to a removed step would become undefined,
      // and the tour would seem to be over.
      self.currentStep = current;
      self.queueSteps.replace(self.queueSteps.filter(isKept));
      return EMPTY_RESULT;
    }
    const getCurrentIds = () => (self.currentStep ? [self.currentStep.id] : []);

    return {
      completeTour,
      moveBack,
      skipSteps,
      fill({ queueStepIds, currentStepId, catalogSteps, pauseTourTestIds }: TourState) {
        const catalog = new Map<string, CatalogStep>();
        // The first of several steps with the same id wins.
        for (const step of catalogSteps) if (!catalog.has(step.id)) catalog.set(step.id, step);
        // The map is replaced as a whole, since volatile state is observed by reference and
        // changes inside a plain map would go unnoticed. It must be in place before the queue is
        // set, because the views look steps up in it.
        self.catalogSteps = catalog;
        self.blocker.fill(pauseTourTestIds);
        setQueue(
          queueStepIds.filter((id) => id.trim() !== '' && catalog.has(id)),
          currentStepId,
        );
      },
      // Queues the whole catalog in its own order and starts at its first step.
      startFullTour: () => setQueue(self.catalogSteps.keys()),
      moveNext(): NavigationResult {
        const next = self.queueSteps.at(self.currentIndex + 1);
        if (!next) return completeTour();
        self.currentStep = next;
        return EMPTY_RESULT;
      },
      /** A step that isn't queued is put in after the current one. */
      navigate(stepId: string): NavigationResult {
        if (!self.isActive || !self.catalogSteps.has(stepId)) return EMPTY_RESULT;
        // With a, b queued and a current, going to c gives a, c, b. A step that is already queued
        // keeps its place.
        if (!findQueued(stepId)) self.queueSteps.splice(self.currentIndex + 1, 0, { id: stepId });
        self.currentStep = findQueued(stepId);
        return EMPTY_RESULT;
      },
      skipMissingTargetForward: () => skipSteps(getCurrentIds()),
      // With a, b, c queued and b missing, this goes back to a and leaves a, c. At the first step
      // there is no way back, so skipSteps moves forward instead.
      skipMissingTargetBackward() {
        const missing = getCurrentIds();
        moveBack();
        return skipSteps(missing);
      },
      startCheckingTourAvailability() {
        self.isCheckingTourAvailability = true;
      },
      stopCheckingTourAvailability() {
        self.isCheckingTourAvailability = false;
      },
    };
  });

export const FeatureTourModel = createSyncedDataModel(FeatureTourData);
export interface FeatureTourInstance extends Instance<typeof FeatureTourModel> {}
