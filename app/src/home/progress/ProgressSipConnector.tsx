/*
 * Picks the panel that tells the user how the SIP connection stands: connecting, reconnecting or
 * failed. The choice is made on each render from the flags and snapshots of the connection state,
 * plus one remembered fact, that the server has been away. A certificate fault is shown as a note
 * inside the two progress panels, while the failure panel offers the ways out instead.
 */
import { CircularProgress, Heading, Icon, LinkButton, Text, WidgetCard } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';

import type { ConnectionState } from '../../connection';
import { type CertificateFault, ServerFaultNote } from '../../connection-profiles';
import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';

type WaysOut = { onClickEditProfile?: () => void; onClickRetrySipConnector: () => void };
export type ProgressSipConnectorProps = WaysOut & {
  connectionStateStore: ConnectionState;
  /** No attempt has begun, and none is missing: the number to register with is still on its way, say. */
  isStillToBegin?: boolean;
  /** What keeps the client from its server. */
  getServerCertificateFault?: () => CertificateFault | undefined;
};

/**
 * States of the auto connector that, together with a disconnected connection, mean a connection
 * was lost or an attempt failed.
 */
const SIGNS_OF_LOSS = ['connectedMonitoring', 'waitingBeforeRetry'];

const debug = createDebugLogger('ProgressSipConnector');

/**
 * The test id is optional because the failure panel has none.
 */
function Panel({ testid, children }: { testid?: string; children: ReactNode }) {
  return (
    <WidgetCard variant="centered" testid={testid}>
      <div className="sip-progress__panel">{children}</div>
    </WidgetCard>
  );
}

function SipConnectingPanel({ children }: { children?: ReactNode }) {
  const formatMessage = useMessages();
  return (
    <Panel testid={TOUR_TEST_IDS.home.overlays.connect}>
      <CircularProgress active size="medium" color="primary" />
      <Text>{formatMessage(texts.connectionStatusOutgoingCall)}</Text>
      {children}
    </Panel>
  );
}

function SipReconnectingPanel({ children }: { children?: ReactNode }) {
  const formatMessage = useMessages();
  return (
    <Panel testid={TOUR_TEST_IDS.home.overlays.reconnect}>
      <CircularProgress active size="medium" color="primary" />
      <Text>{formatMessage(texts.noConnectionToServer)}</Text>
      <Text color="gray">{formatMessage(texts.retryAttempt)}...</Text>
      {children}
    </Panel>
  );
}

/**
 * Retry is offered in every case, the link to the profile only when the parent passed a handler
 * for it.
 */
function SipRegistrationFailedPanel({ onClickEditProfile, onClickRetrySipConnector }: WaysOut) {
  const formatMessage = useMessages();
  return (
    <Panel>
      <Icon icon="warning" size="medium" color="secondary" />
      <Heading type="widget">{formatMessage(texts.registrationInTelephonyError)}</Heading>
      <div className="sip-progress__actions">
        {onClickEditProfile && (
          <LinkButton type="menu" size="small" onClick={() => onClickEditProfile()}>
            {formatMessage(texts.connectionConfiguration)}
          </LinkButton>
        )}
        <LinkButton type="linkText" size="small" onClick={() => onClickRetrySipConnector()}>
          {formatMessage(texts.retry)}
        </LinkButton>
      </div>
    </Panel>
  );
}

export const ProgressSipConnector = observer(function ProgressSipConnector({
  connectionStateStore: { state },
  isStillToBegin,
  getServerCertificateFault,
  ...waysOut
}: ProgressSipConnectorProps) {
  const isConnecting = state.hasConnecting();
  const isDisconnecting = state.hasDisconnecting();
  const isDisconnected = state.hasDisconnected();
  const connection = state.getConnectionSnapshot().state;
  const autoConnector = state.getAutoConnectorSnapshot().state;
  const connectionIsIdle = connection === 'connection:idle';
  const isAttemptingConnect = autoConnector === 'attemptingConnect';
  debug('render', { isDisconnected, isConnecting, isDisconnecting, isAttemptingConnect, connectionIsIdle });

  // It counts as connecting, too, that a connection was lost or an attempt has failed. From then on the server is away.
  const isLost = connection === 'connection:disconnected' && SIGNS_OF_LOSS.includes(autoConnector);
  // Remembers the loss after the states have moved on. For example, 'connection:disconnected' with
  // 'waitingBeforeRetry' sets it, and when the next attempt makes isConnecting true, the user
  // still sees the reconnecting panel. Nothing resets it, so it lasts until the component
  // unmounts.
  const [isServerAway, setIsServerAway] = useState(isLost);
  // Setting state while rendering makes React render again at once, before the children. The check
  // of isServerAway is what ends this; without it the render would loop.
  if (isLost && !isServerAway) setIsServerAway(true);

  const fault = getServerCertificateFault?.();
  // The note needs a way to edit the profile, so without that handler no reason is shown.
  const reason = fault && waysOut.onClickEditProfile && (
    <ServerFaultNote fault={fault} onClickEditProfile={waysOut.onClickEditProfile} />
  );
  const reconnecting = <SipReconnectingPanel>{reason}</SipReconnectingPanel>;
  // Must come before the general test of isConnecting below, which would otherwise show the
  // first-time panel for a retry.
  if (isConnecting && isServerAway) return reconnecting;
  // Tells "not begun" from "failed" while the connection is idle. Idle and disconnected with no
  // attempt running gives the failure panel, but the same states with isStillToBegin set give the
  // connecting one.
  const isYetToConnect = connectionIsIdle && !isAttemptingConnect && (!isDisconnected || isStillToBegin);
  if (isConnecting || isDisconnecting || isYetToConnect) return <SipConnectingPanel>{reason}</SipConnectingPanel>;
  // An attempt of the auto connector that no case above has caught counts as reconnecting, even if
  // no loss was noticed. Whatever remains is shown as failed.
  return isAttemptingConnect ? reconnecting : <SipRegistrationFailedPanel {...waysOut} />;
});
