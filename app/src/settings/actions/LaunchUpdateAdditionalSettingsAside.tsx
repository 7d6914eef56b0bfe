/*
 * Shows auto-run and minimize-on-close as two collapsible blocks on one settings screen. The
 * values come from the app settings state, and the switches send commands through a logging
 * wrapper; whether a block is unfolded is local to that block. When auto-run isn't available, a
 * hint takes the place of its switch.
 */
import { Accordion, IndentationContainer, Text, ToggleSwitch } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';

import { createToggleHandler, SettingsScreen, useMessages } from '../../shared';
import type { AppSettingsProps } from '../appSettings';

/**
 * The screen for automatic windows extends this type as well, so a change here reaches both.
 */
export type LaunchSettingsProps = AppSettingsProps & { isAvailableAutoRun: boolean; toAdditionalSettings: () => void };

const logged = createToggleHandler(createDebugLogger('LaunchUpdateAdditionalSettingsAside'));

/** Without `isAvailable` it can't be opened, and its content says why. */
function Block({ isAvailable = true, ...props }: { label: string; isAvailable?: boolean; children: ReactNode }) {
  // Starts unfolded, and is forgotten when the block unmounts.
  const [isOpen, setIsOpen] = useState(true);
  // These props come after the spread, so they win over it. With `isAvailable` false they are
  // disabled, not `hasOpened`, and `expanded`; with the default of true, each is the reverse.
  return (
    <IndentationContainer top={false} right={false} left={false}>
      <Accordion
        {...props}
        disabled={!isAvailable}
        hasOpened={isAvailable}
        expanded={!isAvailable}
        active={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      />
    </IndentationContainer>
  );
}

/** How the client starts and closes. No row of the menu leads here. */
export const LaunchUpdateAdditionalSettingsAside = observer(function LaunchUpdateAdditionalSettingsAside({
  appSettingsState: state,
  appSettingsCommands: commands,
  isAvailableAutoRun,
  toAdditionalSettings,
}: LaunchSettingsProps) {
  const formatMessage = useMessages();
  // The second block passes no `isAvailable`, so it can be folded whatever the state of auto-run.
  return (
    <SettingsScreen title={formatMessage(texts.launchAndUpdateSettings)} onBack={toAdditionalSettings}>
      <Block label={formatMessage(texts.autoRunSettings)} isAvailable={isAvailableAutoRun}>
        {isAvailableAutoRun ? (
          <ToggleSwitch
            label={formatMessage(texts.autoRun)}
            checked={state.isAutoRun}
            onChange={logged((isOn: boolean) => (isOn ? commands.enableAutoRun() : commands.disableAutoRun()))}
          />
        ) : (
          <Text color="hint">{formatMessage(texts.autoRunNotAvailable)}</Text>
        )}
      </Block>
      <Block label={formatMessage(texts.additionalConfigurations)}>
        <ToggleSwitch
          label={formatMessage(texts.minimizeOnClose)}
          checked={state.isMinimizeOnClose}
          onChange={logged(commands.setIsMinimizeOnClose)}
        />
      </Block>
    </SettingsScreen>
  );
});
