/*
 * Builds the command search component together with the join dialog that it can open. Sources and
 * handlers are put together once, when the factory runs, and each render passes the same set to
 * CommandSearch.
 */
import type { ComponentType } from 'react';

import { CommandSearch, type CommandSearchProps } from '../../command-palette';
import { hasInterpretedCall } from '../../in-call';
import { ACTIONS_PRIORITY, createLateView } from '../../shared';
import type { Needs } from '../parts';

export function createCommandSearch(
  parts: Needs<
    | 'actionsOrchestrator'
    | 'appSettingsState'
    | 'appState'
    | 'callToServerByNumberWithConditionalConfirm'
    | 'getKindOfCall'
    | 'getLocale'
    | 'hasActiveCallOrStream'
    | 'hasActiveStream'
    | 'hasBusyOutgoingCall'
    | 'hasCallInProgress'
    | 'mediaDevicesStore'
    | 'navigationStore'
    | 'profileStore'
    | 'sessionConnectionDialedSettingsStore'
    | 'sessionConnectionStateStore'
    | 'shellApi'
    | 'userConnectionStateStore'
  >,
): ComponentType {
  // Created outside the render to keep one component type. A new type on each render would make
  // React remount the dialog and lose its state.
  const JoinDialog = createLateView(async () => (await import('../../dialing/late')).ConnectToMeetingModal);
  const props: CommandSearchProps = {
    sources: {
      ...parts,
      // Asked anew at each call, not fixed when the props are built.
      hasInterpretedCall: () => hasInterpretedCall(parts),
      hasAvailableBlurBackgroundMode: () => parts.appState.componentsManager.hasAvailableBlurBackgroundMode(),
    },
    actionsOrchestrator: parts.actionsOrchestrator,
    getLocale: parts.getLocale,
    callToServerByNumberWithConditionalConfirm: parts.callToServerByNumberWithConditionalConfirm,
    // The handlers are spread first, so the props named after them win over any of the same name.
    ConnectToMeetingModal: (handlers) => (
      <JoinDialog
        {...handlers}
        connectionDialedSettingsStore={parts.sessionConnectionDialedSettingsStore}
        getKindOfCall={parts.getKindOfCall}
        actionsOrchestrator={parts.actionsOrchestrator}
        actionsPriority={ACTIONS_PRIORITY.modals}
      />
    ),
  };
  return () => <CommandSearch {...props} />;
}
