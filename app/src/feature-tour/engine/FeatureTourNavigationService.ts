/*
 * Runs the tour's commands against the instance's data and returns what each operation reports,
 * usually with the id of the step that is current afterwards. Commands that pass through `move`
 * also record their direction, which `skipMissingTarget` reads later to carry on the same way.
 * Commands that don't apply, such as going back from index 0, give `EMPTY_RESULT` and leave that
 * record alone.
 */
import { StoreService } from '@pelora/framework';

import { EMPTY_RESULT, type FeatureTourInstance, type NavigationResult } from './FeatureTourData';

type Direction = 'forward' | 'backward';

/** Moves through the queue, and remembers in which direction: a step without a target is passed in the same one. */
export class FeatureTourNavigationService extends StoreService<{ instance: FeatureTourInstance }> {
  private direction: Direction = 'forward';

  private get data() {
    return this.instance.data;
  }

  moveNext(): NavigationResult {
    return this.data.isActive ? this.move('forward', this.data.moveNext) : EMPTY_RESULT;
  }

  moveBack(): NavigationResult {
    return this.data.currentIndex > 0 ? this.move('backward', this.data.moveBack) : EMPTY_RESULT;
  }

  navigate({ stepId }: { stepId: string }): NavigationResult {
    const { data } = this;
    if (!data.isActive || !data.catalogSteps.has(stepId)) return EMPTY_RESULT;
    return this.move('forward', () => data.navigate(stepId));
  }

  startFullTour(): NavigationResult {
    return this.move('forward', this.data.startFullTour);
  }

  completeTour(): NavigationResult {
    return this.move('forward', this.data.completeTour);
  }

  /**
   * Keeps the recorded direction, and adds a selection only if the current step changed: skipping
   * one further on does not select the current step again.
   */
  skipSteps(ids: readonly string[]): NavigationResult {
    const before = this.data.currentStepId;
    const result = this.data.skipSteps(ids);
    return this.data.currentStepId === before ? result : this.withSelection(result);
  }

  /**
   * At index 0 nothing lies behind, so a backward walk turns forward there and is recorded as
   * forward.
   */
  skipMissingTarget(): NavigationResult {
    const { data } = this;
    if (!data.isActive) return EMPTY_RESULT;
    return this.direction === 'backward' && data.currentIndex > 0
      ? this.move('backward', data.skipMissingTargetBackward)
      : this.move('forward', data.skipMissingTargetForward);
  }

  private move(direction: Direction, operation: () => NavigationResult): NavigationResult {
    this.direction = direction;
    return this.withSelection(operation());
  }

  private withSelection(result: NavigationResult): NavigationResult {
    const stepId = this.data.currentStepId;
    return stepId === undefined ? result : { ...result, selection: { stepId } };
  }
}
