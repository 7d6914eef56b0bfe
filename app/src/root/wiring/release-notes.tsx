/*
 * Works out which versions lie between the last run and this one, and builds the modal that
 * presents their release notes. The modal gets its data and conditions as functions, so versions,
 * locale, loading state and the notification setting are read when it asks for them.
 */
import type { ReleaseRange } from '@pelora/shell-bridge';
import { hasHigherSemanticVersion, mapToSemanticVersion } from '@pelora/utils';
import type { ComponentType } from 'react';

import { ReleaseNotesModal } from '../../release-notes';
import { ACTIONS_PRIORITY } from '../../shared';
import type { Needs } from '../parts';

/** The version of the last run, if there was one, and this one. Without a shell there is neither. */
export const getAppVersionRange = ({
  appSettingsState,
  shellApi,
}: Needs<'appSettingsState' | 'shellApi'>): ReleaseRange => ({
  from: appSettingsState.appVersionFromSemantic ?? mapToSemanticVersion(shellApi.assumedLastVersion ?? ''),
  to: appSettingsState.appVersionToSemantic,
});

export function createReleaseNotes(
  parts: Needs<
    | 'actionsOrchestrator'
    | 'appSettingsState'
    | 'appState'
    | 'configuration'
    | 'getLocale'
    | 'notificationsStore'
    | 'shellApi'
  >,
): ComponentType {
  // Has three ways to end without a range: no earlier version, no current version, or a current
  // version that is not higher.
  const getUpdateRange = () => {
    const { from, to } = getAppVersionRange(parts);
    // The newer version goes first in the comparison. From 1.2.0 to 1.3.0 gives a range, while an
    // unchanged 1.3.0 or a step back to 1.2.0 gives `undefined`.
    return from && to && hasHigherSemanticVersion(to, from) ? { from, to } : undefined;
  };
  return () => (
    <ReleaseNotesModal
      actionsOrchestrator={parts.actionsOrchestrator}
      actionsPriority={ACTIONS_PRIORITY.modals}
      isPreview={parts.configuration.PREVIEW_VERSION}
      getReleaseNotes={parts.shellApi.getReleaseNotes}
      onShowReleaseNotes={parts.shellApi.onShowReleaseNotes}
      getUpdateRange={getUpdateRange}
      getLocale={parts.getLocale}
      hasEnabledReleaseNotes={() => parts.notificationsStore.hasActiveGroup('GROUP_NOTIFICATIONS_RELEASE_NOTES')}
      hasLoadedApp={() => parts.appState.isLoaded}
    />
  );
}
