/*
 * Lays out the connection progress panel above two links, to the connection profiles and to the
 * device settings. The links don't depend on the connection state, so the user can change either
 * setting while connecting, reconnecting or after a failure.
 */
import './SipConnectionProgressFrame.css';

import { ButtonInfo } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';

import { useMessages } from '../../shared';
import { ProgressSipConnector, type ProgressSipConnectorProps } from './ProgressSipConnector';

type Links = { toSettingsConnectionProfiles: () => void; toSettingsDevices: () => void };

function ConnectionSettingsLinks({ toSettingsConnectionProfiles, toSettingsDevices }: Links) {
  const formatMessage = useMessages();
  return (
    <>
      <ButtonInfo
        icon="settings"
        colorIcon="gray"
        secondaryText={formatMessage(texts.changeConnectionProfileOrCreateANewOne)}
        onClick={toSettingsConnectionProfiles}
      >
        {formatMessage(texts.connectionProfiles)}
      </ButtonInfo>
      <ButtonInfo
        icon="settings"
        colorIcon="gray"
        secondaryText={formatMessage(texts.openDevicesSettings)}
        onClick={toSettingsDevices}
      >
        {formatMessage(texts.settingsDevices)}
      </ButtonInfo>
    </>
  );
}

/** Stands in for the columns while an account's connection isn't up. */
export function SipConnectionProgressFrame(props: ProgressSipConnectorProps & Links) {
  // Only the progress panel sits in the status region, so that assistive technology announces its
  // changes without reading the links as part of them. Both children get the whole set of props
  // and pick out their own.
  return (
    <div className="sip-progress">
      <div role="status">
        <ProgressSipConnector {...props} />
      </div>
      <ConnectionSettingsLinks {...props} />
    </div>
  );
}
