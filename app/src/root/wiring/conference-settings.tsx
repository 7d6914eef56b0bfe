/*
 * Builds the conference settings button for one kind of toolbar. A stream toolbar works on the
 * active stream's number through the settings server, every other kind on the user's room through
 * the user server.
 */
import type { ComponentType } from 'react';

import { ConferenceSettingsButton } from '../../conference-settings';
import type { ToolbarKind } from '../../live-conference';
import { ACTIONS_PRIORITY } from '../../shared';
import type { Needs } from '../parts';

export function createConferenceSettingsButton(
  parts: Needs<
    | 'actionsOrchestrator'
    | 'notificator'
    | 'signalizatorChangeConferenceSettings'
    | 'userServerApi'
    | 'getUserRoom'
    | 'settingsServerApi'
    | 'getActiveStreamNumber'
  >,
  kind: ToolbarKind,
): ComponentType {
  // Fixed when the factory runs. API and conference getter both follow it, so they cannot end up
  // on different servers.
  const isStream = kind === 'stream';
  return () => (
    <ConferenceSettingsButton
      kind={kind}
      serverApi={isStream ? parts.settingsServerApi : parts.userServerApi}
      getConference={isStream ? parts.getActiveStreamNumber : parts.getUserRoom}
      notificator={parts.notificator}
      signalizatorChangeConferenceSettings={parts.signalizatorChangeConferenceSettings}
      actionsOrchestrator={parts.actionsOrchestrator}
      actionsPriority={ACTIONS_PRIORITY.modals}
    />
  );
}
