/*
 * Takes each change to the tour's course as a command, checks whether it may run now, and passes
 * it to the navigation service. The execute methods build the commands, canExecute judges them,
 * and run applies them in one MobX action. It also keeps two things beside the queue: which
 * command last selected a step, and whether a full tour that was asked for still has to show its
 * first tooltip. If such a tour ends before that, the user is told that it is unavailable.
 */
import { SyncExecutableAction } from '@pelora/framework';
import { observable, runInAction } from 'mobx';

import type { ClickNavigation, TourCoreApi } from '../contracts';
import { EMPTY_RESULT, type FeatureTourInstance, type NavigationResult } from './FeatureTourData';
import type { FeatureTourNavigationService } from './FeatureTourNavigationService';

type NavigationCommand =
  | { type: 'click'; navigation: ClickNavigation }
  | { type: 'exclude'; ids: readonly string[] }
  | { type: 'next' | 'previous' | 'startFullTour' | 'complete' | 'missingTarget' | 'recoveryExpired' | 'shown' };

export type TourEvent = 'next' | 'previous' | 'complete' | 'skip' | 'missingTarget' | 'shown';
type SelectionOutcome = { command: NavigationCommand['type']; stepId: string };

type Context = {
  instance: FeatureTourInstance;
  dependencies: { coreApi: TourCoreApi };
  services: { navigation: FeatureTourNavigationService };
};

export class FeatureTourNavigateAction extends SyncExecutableAction<Context, NavigationCommand> {
  /**
   * Shallow, because an outcome is replaced as a whole and never changed in place.
   */
  private readonly selectionOutcome = observable.box<SelectionOutcome | undefined>(undefined, { deep: false });

  executeClick = (navigation: ClickNavigation) => this.execute({ type: 'click', navigation });
  executeExclude = (ids: readonly string[]) => this.execute({ type: 'exclude', ids });
  executeNext = () => this.execute({ type: 'next' });
  executeComplete = () => this.execute({ type: 'complete' });
  executeStartFullTour = () => this.execute({ type: 'startFullTour' });
  executeRecoveryExpired = () => this.execute({ type: 'recoveryExpired' });
  /**
   * An arrow function, since FeatureTourPresenter hands it on detached from its object. Skipping
   * the tour is the same as completing it.
   */
  executeTourEvent = (name: TourEvent) => this.execute({ type: name === 'skip' ? 'complete' : name });
  /** Which command has chosen which step last. */
  getSelectionOutcome = () => this.selectionOutcome.get();

  /**
   * Exclusions pass even during a pause, as a call can start or end behind a dialog. A full tour
   * needs synced data, or the catalog would still be empty and the tour would be reported as
   * unavailable. Other commands wait for the pause to end, and an expired recovery also needs an
   * active tour.
   */
  override canExecute({ type }: NavigationCommand): boolean {
    const { data, isSynced } = this.instance;
    if (type === 'exclude') return true;
    if (type === 'startFullTour') return isSynced;
    return !data.blocker.isPaused && (type !== 'recoveryExpired' || data.isActive);
  }

  override cancel(): void {
    this.instance.data.stopCheckingTourAvailability();
    runInAction(() => this.selectionOutcome.set(undefined));
  }

  protected run(command: NavigationCommand): void {
    const { data } = this.instance;
    runInAction(() => {
      const { isComplete, selection } = this.resolve(command);
      // Starting with an empty catalog returns an incomplete result, because no active tour has
      // ended, so this case needs its own check.
      const hasNothingLeft = isComplete || (command.type === 'startFullTour' && data.isEmptyCatalog);
      // True only while no tooltip has appeared. If each queued step is skipped for a missing
      // target, the last skip completes the tour and the notice follows; after "shown", the same
      // ending is silent.
      if (data.isCheckingTourAvailability && hasNothingLeft) {
        data.stopCheckingTourAvailability();
        this.dependencies.coreApi.showTourUnavailable?.();
      }
      // A command that selects nothing leaves the former outcome in place.
      if (selection) this.selectionOutcome.set({ command: command.type, ...selection });
    });
  }

  private resolve(command: NavigationCommand): NavigationResult {
    const { data } = this.instance;
    const { navigation } = this.services;
    switch (command.type) {
      case 'next':
        return navigation.moveNext();
      case 'previous':
        return navigation.moveBack();
      case 'click':
        // The user has acted on the page, so a later end of the tour is no longer a failed start.
        data.stopCheckingTourAvailability();
        return navigation.navigate(command.navigation);
      case 'startFullTour':
        this.dependencies.coreApi.hideAllNotifications?.();
        // Set before the queue is built, so that run already sees the check when it looks at the
        // result.
        data.startCheckingTourAvailability();
        return navigation.startFullTour();
      case 'complete':
        // Must come before completeTour, or closing the tour early would bring up the notice that
        // it is unavailable.
        data.stopCheckingTourAvailability();
        return navigation.completeTour();
      case 'shown':
        // The first tooltip is visible, which settles the check; the queue stays as it is.
        data.stopCheckingTourAvailability();
        return EMPTY_RESULT;
      case 'exclude':
        return navigation.skipSteps(command.ids);
      case 'missingTarget':
      case 'recoveryExpired':
        return navigation.skipMissingTarget();
      default:
        throw new Error('Unknown navigation command');
    }
  }
}
