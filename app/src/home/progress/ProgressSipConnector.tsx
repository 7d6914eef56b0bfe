import { CircularProgress, Heading, Icon, LinkButton, Text, WidgetCard } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import type { ConnectionState } from '../../connection';
import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';

type WaysOut = { onClickEditProfile?: () => void; onClickRetrySipConnector: () => void };
export type ProgressSipConnectorProps = WaysOut & { connectionStateStore: ConnectionState };

const debug = createDebugLogger('ProgressSipConnector');

function Panel({ testid, children }: { testid?: string; children: ReactNode }) {
  return (
    <WidgetCard variant="centered" testid={testid}>
      <div className="sip-progress__panel">{children}</div>
    </WidgetCard>
  );
}

function SipConnectingPanel() {
  const formatMessage = useMessages();
  return (
    <Panel testid={TOUR_TEST_IDS.home.overlays.connect}>
      <CircularProgress active size="medium" color="primary" />
      <Text>{formatMessage(texts.connectionStatusOutgoingCall)}</Text>
    </Panel>
  );
}

function SipReconnectingPanel() {
  const formatMessage = useMessages();
  return (
    <Panel testid={TOUR_TEST_IDS.home.overlays.reconnect}>
      <CircularProgress active size="medium" color="primary" />
      <Text>{formatMessage(texts.noConnectionToServer)}</Text>
      <Text color="gray">{formatMessage(texts.retryAttempt)}...</Text>
    </Panel>
  );
}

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
  ...waysOut
}: ProgressSipConnectorProps) {
  const isConnecting = state.hasConnecting();
  const isDisconnecting = state.hasDisconnecting();
  const isDisconnected = state.hasDisconnected();
  const connectionIsIdle = state.getConnectionSnapshot().state === 'connection:idle';
  const isAttemptingConnect = state.getAutoConnectorSnapshot().state === 'attemptingConnect';
  debug('render', { isDisconnected, isConnecting, isDisconnecting, isAttemptingConnect, connectionIsIdle });

  if (isConnecting || isDisconnecting || (!isDisconnected && connectionIsIdle && !isAttemptingConnect))
    return <SipConnectingPanel />;
  return isAttemptingConnect ? <SipReconnectingPanel /> : <SipRegistrationFailedPanel {...waysOut} />;
});
