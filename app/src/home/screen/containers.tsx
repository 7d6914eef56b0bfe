/*
 * Lays out the home screen from widgets built elsewhere, in two variants that share one
 * width-capped grid. The first switches between a frame with the progress of the SIP connection
 * and three columns of quick actions, conferences and call history; it derives that choice from
 * the connection stores on each render and closes dialogs when the wait begins. The second has no
 * such switch and shows two columns.
 */
import { LayoutGrid, LayoutGridCell, LayoutGridInner } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';

import { AnonymousQuickActions, QuickActions } from '../actions/QuickActions';
import { ConferencesList } from '../conferences/ConferencesList';
import type { QuickStartInputs, WithInputs } from '../contracts';
import { CallHistoryWidget } from '../history/CallHistoryWidget';
import { SipConnectionProgressFrame } from '../progress/SipConnectionProgressFrame';
import type { FormDialogs } from './FormDialogs';

const HOME_COLUMN_WIDTH = 390;

const debug = createDebugLogger('QuickStart:AuthContainer');

/**
 * `count` sets just the width cap, not the spans: three columns stop growing at 3 × 390 = 1170 px,
 * one at 390 px. The spans are up to the cells passed in.
 */
function Columns({ count, children }: { count: number; children: ReactNode }) {
  return (
    <div style={{ width: '100%', maxWidth: count * HOME_COLUMN_WIDTH }}>
      <LayoutGrid>
        <LayoutGridInner>{children}</LayoutGridInner>
      </LayoutGrid>
    </div>
  );
}

/**
 * Has to run during an observer's render, so that changes of the observables it reads redraw the
 * caller. Without readiness for registration the answer is false even when disconnected, which
 * leaves the columns on screen.
 */
function hasWaitingSIPConnection({ connectionSettingsStore, connectionStateStore: { state } }: QuickStartInputs) {
  const { isReadyForRegistration } = connectionSettingsStore;
  const isConnecting = state.hasConnecting();
  const isDisconnecting = state.hasDisconnecting();
  const isDisconnected = state.hasDisconnected();
  debug('render', { isReadyForRegistration, isConnecting, isDisconnecting, isDisconnected });
  return isReadyForRegistration && (isConnecting || isDisconnecting || isDisconnected);
}

export const AuthContainer = observer(function AuthContainer({
  inputs,
  dialogs,
}: WithInputs & { dialogs: FormDialogs }) {
  const isWaitingSIPConnection = hasWaitingSIPConnection(inputs);
  // The dependency is the derived boolean, so a step from disconnecting to disconnected, which
  // keeps it true, does not close the dialogs again.
  useEffect(() => {
    if (isWaitingSIPConnection) dialogs.closeUnlessUnsaved();
  }, [isWaitingSIPConnection, dialogs]);

  // Without a current profile the frame gets no edit handler, since there would be no `uuid` to
  // open.
  const uuid = inputs.connectionSettingsStore.currentProfileId;
  return isWaitingSIPConnection ? (
    <Columns count={1}>
      <LayoutGridCell spanDesktop={6} spanTablet={4} spanPhone={4}>
        <SipConnectionProgressFrame
          connectionStateStore={inputs.connectionStateStore}
          isStillToBegin={inputs.profileStore.state.isSyncInProgress || !inputs.isRunning()}
          getServerCertificateFault={inputs.getServerCertificateFault}
          toSettingsConnectionProfiles={inputs.toSettingsConnectionProfiles}
          toSettingsDevices={inputs.toSettingsDevices}
          onClickEditProfile={uuid ? () => inputs.toEditSettingsConnectionProfile({ uuid }) : undefined}
          onClickRetrySipConnector={inputs.reconnectToTelephony}
        />
      </LayoutGridCell>
    </Columns>
  ) : (
    <Columns count={3}>
      <LayoutGridCell spanDesktop={4} spanTablet={8} spanPhone={4}>
        <QuickActions inputs={inputs} onCreateConference={() => dialogs.show({ kind: 'create' })} />
      </LayoutGridCell>
      <LayoutGridCell span={4}>
        <ConferencesList inputs={inputs} dialogs={dialogs} />
      </LayoutGridCell>
      <LayoutGridCell span={4}>
        <CallHistoryWidget inputs={inputs} />
      </LayoutGridCell>
    </Columns>
  );
});

export function AnonymousContainer({ inputs }: WithInputs) {
  return (
    <Columns count={2}>
      <LayoutGridCell spanDesktop={6} spanTablet={4} spanPhone={4}>
        <AnonymousQuickActions inputs={inputs} />
      </LayoutGridCell>
      <LayoutGridCell spanDesktop={6} spanTablet={4} spanPhone={4}>
        <CallHistoryWidget inputs={inputs} />
      </LayoutGridCell>
    </Columns>
  );
}
