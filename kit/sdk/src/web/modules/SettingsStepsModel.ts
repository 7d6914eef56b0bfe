/*
 * Models a list of steps with flags for completed, active and disabled, and works out which step
 * comes before or after the active one. The views build on the ordered list, and the actions move
 * the active flag along it. Completed and disabled are left to callers: moving checks neither of
 * them.
 */
import { types, type Instance } from 'mobx-state-tree';

const SettingsStepModel = types
  .model('SettingsStep', {
    id: types.identifier,
    completed: false,
    active: false,
    disabled: false,
    isPossibleSkip: false,
    index: types.maybe(types.number),
  })
  .actions((self) => ({
    complete: () => void (self.completed = true),
    incomplete: () => void (self.completed = false),
    activate: () => void (self.active = true),
    deactivate: () => void (self.active = false),
    disable: () => void (self.disabled = true),
    enable: () => void (self.disabled = false),
    setIsPossibleSkip: (value: boolean) => void (self.isPossibleSkip = value),
  }));
export type SettingsStep = Instance<typeof SettingsStepModel>;

export const SettingsStepsModel = types
  .model('SettingsSteps', { steps: types.array(SettingsStepModel) })
  .views((self) => ({
    get isStepsWithIndex() {
      // A single step without an index makes this false, and the whole list then keeps its stored
      // order.
      return self.steps.every(({ index }) => index !== undefined);
    },
    get orderedSteps(): SettingsStep[] {
      return this.isStepsWithIndex ? self.steps.toSorted((a, b) => (a.index ?? 0) - (b.index ?? 0)) : [...self.steps];
    },
    get activeStep() {
      return self.steps.find(({ active }) => active);
    },
    getStepById: (id: string) => self.steps.find((step) => step.id === id),
  }))
  .views((self) => ({
    get indexActiveStep() {
      // Gives -1 when no step is active; nextStep then searches from position 0 and prevStep gives
      // undefined.
      return self.orderedSteps.findIndex((step) => step === self.activeStep);
    },
    get nextIncompletedStep() {
      return self.orderedSteps.find(({ completed }) => !completed);
    },
    // The first incomplete step wins, even if it lies before the active one. If that is the active
    // step itself, or all are complete, the next inactive step after it is taken, completed or
    // not.
    get nextStep(): SettingsStep | undefined {
      const incomplete = this.nextIncompletedStep;
      if (incomplete && incomplete !== self.activeStep) return incomplete;
      return self.orderedSteps.slice(this.indexActiveStep + 1).find(({ active }) => !active);
    },
    get prevStep(): SettingsStep | undefined {
      return this.indexActiveStep > 0 ? self.orderedSteps[this.indexActiveStep - 1] : undefined;
    },
  }))
  .actions((self) => {
    // The target was worked out before this call, so deactivating the old step cannot change it.
    // The result tells whether there was a step to go to.
    const goTo = (step: SettingsStep | undefined) => {
      if (!step) return false;
      self.activeStep?.deactivate();
      step.activate();
      return true;
    };
    return {
      setActiveStep(id: string) {
        // An id that matches no step leaves none active.
        for (const step of self.steps) step.active = step.id === id;
      },
      goToNextStep: () => goTo(self.nextStep),
      goToPrevStep: () => goTo(self.prevStep),
    };
  });
