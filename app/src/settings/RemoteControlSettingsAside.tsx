/*
 * Shows two switches for what a moderator may do remotely, one for the camera and one for the
 * microphone. Each takes its position from the settings state and sends a change to the matching
 * command. The component keeps no copy of the values: as an observer it renders again when the
 * state changes.
 */
import { Accordion, Divider, ToggleSwitch } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { createToggleHandler, SettingsScreen, useMessages } from '../shared';
import type { AppSettingsProps } from './appSettings';

/**
 * Made once for the module, so both switches report under the same logger name.
 */
const logged = createToggleHandler(createDebugLogger('RemoteControlSettingsAside'));

/** What a moderator may switch on without asking. */
export const RemoteControlSettingsAside = observer(function RemoteControlSettingsAside({
  appSettingsState: state,
  appSettingsCommands: commands,
  toSettingsDevices,
}: AppSettingsProps & { toSettingsDevices: () => void }) {
  const formatMessage = useMessages();
  return (
    <SettingsScreen title={formatMessage(texts.permissions)} onBack={toSettingsDevices}>
      <Accordion active hasOpened={false}>
        <ToggleSwitch
          label={formatMessage(texts.allowModeratorToggleCamera)}
          checked={state.isEnabledRemoteControlCamera}
          onChange={logged(commands.setIsEnabledRemoteControlCamera)}
        />
        <Divider padding />
        <ToggleSwitch
          label={formatMessage(texts.allowModeratorToggleMic)}
          checked={state.isEnabledRemoteControlMicrophone}
          onChange={logged(commands.setIsEnabledRemoteControlMicrophone)}
        />
      </Accordion>
    </SettingsScreen>
  );
});
