/*
 * Prepares the feature tour as a component without props and tells the rest of the app whether the
 * tour is still to come. The view reports its end through a callback into an observable flag, and
 * hasTourAhead reads the negation of that flag.
 */
import { observable, runInAction, when } from 'mobx';
import type { ComponentType } from 'react';

import {
  beforeCallStepDefinitions,
  blockingContentTestIds,
  FeatureTour,
  inCallStepDefinitions,
} from '../../feature-tour';
import { ACTIONS_PRIORITY, onFullTourRequested } from '../../shared';
import type { Needs } from '../parts';
import { getAppVersionRange } from './release-notes';

export function createFeatureTour(
  parts: Needs<
    | 'actionsOrchestrator'
    | 'appSettingsState'
    | 'appState'
    | 'conferenceEditorCapability'
    | 'connectionSettingsStore'
    | 'hasActiveCallOrStream'
    | 'notificator'
    | 'shellApi'
  >,
): { FeatureTour: ComponentType; hasTourAhead: () => boolean } {
  const { appState, appSettingsState, connectionSettingsStore, shellApi } = parts;
  // Without a name the page asks for one, and a tooltip would take the focus from that question while it fades in.
  const hasScreens = () =>
    appState.isLoaded &&
    !appSettingsState.isInitialSetupMode &&
    !appSettingsState.isDeepLinkMode &&
    Boolean(connectionSettingsStore.displayName);
  // String() copes with whatever was thrown, an Error or a plain value, so building the log entry
  // needs no type check.
  const onLoadError = (error: unknown) =>
    shellApi.sendLogToFile({
      moduleName: 'FeatureTour',
      appData: `Failed to load feature tour releases: ${String(error)}`,
    });
  // Starts as false, so a tour counts as ahead until the view reports otherwise. The box is
  // observable, so a MobX reaction or observer that calls hasTourAhead runs again when the value
  // changes.
  const isOver = observable.box(false);
  // Without an effect argument, when() returns a promise that resolves once hasScreens holds, so a
  // later change back to false doesn't undo the wait. The flag is set in runInAction because MobX
  // expects observable state to change inside actions.
  const View = () => (
    <FeatureTour
      isInCallTourEnabled={false}
      {...{ beforeCallStepDefinitions, inCallStepDefinitions, blockingContentTestIds }}
      actionsOrchestrator={parts.actionsOrchestrator}
      actionsPriority={ACTIONS_PRIORITY.featureTour}
      notificator={parts.notificator}
      hasAvailableConferenceEditor={parts.conferenceEditorCapability.hasAvailableConferenceEditor}
      hasCallActive={parts.hasActiveCallOrStream}
      getAppVersionRange={() => getAppVersionRange(parts)}
      getFeatureTourReleases={shellApi.getFeatureTourReleases}
      waitForScreens={() => when(hasScreens)}
      onLoadError={onLoadError}
      onFullTourRequested={onFullTourRequested}
      onChangeIsOver={(value) => runInAction(() => isOver.set(value))}
    />
  );
  return { FeatureTour: View, hasTourAhead: () => !isOver.get() };
}
