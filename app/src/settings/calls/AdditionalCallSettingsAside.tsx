/*
 * Assembles the call settings screen from four groups of data: behaviour during a call, the call
 * window, automatic answer and call notification. Rows read their positions from the observed app
 * settings state and write through commands wrapped for logging, while the hardware row works on a
 * separate store with its own state and commands. Availability flags and a running call decide
 * which rows are present. Below the groups sits a switch that a key combination reveals.
 */
import { type SettingsToggleGroupProps, SettingsToggleGroups, ToggleSwitch } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import type { HardwareNotificationStore } from '../../media-devices';
import { createToggleHandler, SettingsScreen, useMessages } from '../../shared';
import type { AppSettingsProps } from '../appSettings';
import { RowWithHelp } from '../RowWithHelp';
import { useToggleItem } from '../useToggleItem';
import { PictureInPictureModeSelect } from './PictureInPictureModeSelect';
import { SerialPortsList } from './SerialPortsList';

/**
 * The three availability flags decide whether a setting is offered, not whether it is on.
 */
type AdditionalCallSettingsAsideProps = AppSettingsProps & {
  hardwareNotification: HardwareNotificationStore;
  actionsOrchestrator: KeyboardActionsOrchestrator;
  isAvailableAlwaysOnTopInCall: boolean;
  isAvailableMovingContent: boolean;
  isAvailableAutoPictureInPicture: boolean;
  /**
   * A function and not a value, so that it is read during this component's render, where the
   * observer can track what it depends on.
   */
  hasCallInProgress: () => boolean;
  toAdditionalSettings: () => void;
};

const log = createDebugLogger('AdditionalCallSettingsAside');
/**
 * For promises that no toggle handler wraps: the key action and the cleanup below.
 */
const logError = log.resolveDebugByMessage('error');
const logged = createToggleHandler(log);

/** The side column holds one panel, so chat and participants never both open by themselves. */
const exclusive = (setOwn: (value: boolean) => Promise<unknown>, setOther: (value: boolean) => Promise<unknown>) =>
  logged((value: boolean) => setOther(false).then(() => setOwn(value)));

/** Hidden until Shift+Alt+G, and again when the screen is left. */
const OptimizedResolutionSwitch = observer(function OptimizedResolutionSwitch({
  appSettingsState: state,
  appSettingsCommands: commands,
  actionsOrchestrator,
}: AppSettingsProps & { actionsOrchestrator: KeyboardActionsOrchestrator }) {
  const formatMessage = useMessages();
  // The key action is bound to the life of this component. The cleanup also runs when either
  // dependency changes identity, so a new `commands` object would hide the switch again.
  useEffect(() => {
    // The press isn't awaited by anyone, so a rejected toggle has to be caught here and logged.
    const unset = actionsOrchestrator.setKeyShiftAltGUpNextAction(
      () => void commands.toggleOptimizationResolution().catch(logError),
    );
    // The flag lives in the app settings state and outlives this component. Without the reset, the
    // switch would already be visible on the next visit.
    return () => {
      unset();
      commands.resetEnabledOptimizationResolution().catch(logError);
    };
  }, [actionsOrchestrator, commands]);

  // Must come after the effect. The component stays mounted while it draws nothing, and that keeps
  // the key combination registered; moving this condition to the parent would leave no way to
  // reveal the switch.
  if (!state.isEnabledOptimizationResolution) return null;
  return (
    <ToggleSwitch
      label={formatMessage(texts.optimizationResolutions)}
      checked={state.isOptimizedResolution}
      onChange={logged(commands.setIsOptimizedResolution)}
    />
  );
});

/** How the client behaves around calls. */
export const AdditionalCallSettingsAside = observer(function AdditionalCallSettingsAside(
  props: AdditionalCallSettingsAsideProps,
) {
  const { appSettingsState: state, appSettingsCommands: commands, hardwareNotification: hardware } = props;
  const formatMessage = useMessages();
  const item = useToggleItem();

  const alwaysOnTop = item({
    id: 'always-on-top',
    title: texts.alwaysOnTopInCall,
    hint: texts.alwaysOnTopInCallHint,
    isActive: state.isAlwaysOnTopInCall,
    onChange: logged(commands.setIsAlwaysOnTopInCall),
  });
  const presentation = item({
    id: 'presentation',
    title: texts.moveContentVideoToFullPosition,
    hint: texts.presentationFullscreenHint,
    isActive: state.isMoveContentVideoToFullPosition,
    onChange: logged(commands.setIsMoveContentVideoToFullPosition),
  });
  // Chat and participants pass each other's setter as the second argument. Turning chat on first
  // stores false for participants and, once that has succeeded, true for chat; if the first step
  // rejects, the second doesn't run. Turning one off stores false for the other too.
  const duringCall: SettingsToggleGroupProps = {
    id: 'during-call',
    title: formatMessage(texts.settingsDuringCall),
    items: [
      ...(props.isAvailableMovingContent ? [presentation] : []),
      item({
        id: 'chat',
        title: texts.automaticallyOpenChat,
        hint: texts.autoOpenChatHint,
        isActive: state.isAutoOpenChat,
        onChange: exclusive(commands.setIsAutoOpenChat, commands.setIsAutoOpenParticipants),
      }),
      item({
        id: 'participants',
        title: texts.automaticallyOpenParticipants,
        hint: texts.autoOpenParticipantsHint,
        isActive: state.isAutoOpenParticipants,
        onChange: exclusive(commands.setIsAutoOpenParticipants, commands.setIsAutoOpenChat),
      }),
      ...(props.isAvailableAlwaysOnTopInCall ? [alwaysOnTop] : []),
    ],
  };

  // The mode is a choice of three, not a switch, so it goes in as content beside an empty item
  // list. Where the feature isn't available, the content is false and the group is still passed
  // on.
  const callWindow: SettingsToggleGroupProps = {
    id: 'call-window',
    title: formatMessage(texts.callWindowSettings),
    items: [],
    content: props.isAvailableAutoPictureInPicture && (
      <PictureInPictureModeSelect
        value={state.pictureInPictureMode}
        onChange={logged(commands.setPictureInPictureMode)}
      />
    ),
  };

  // The microphone and full screen rows depend on the first one. While automatic answer is off
  // they are disabled but keep showing their stored values, which apply again once it is turned
  // on.
  const autoAnswer: SettingsToggleGroupProps = {
    id: 'auto-answer',
    title: formatMessage(texts.settingsAutoAnswer),
    items: [
      item({
        id: 'enabled',
        title: texts.autoAnswerUponCall,
        hint: texts.autoAnswerHint,
        isActive: state.isAutoAnswer,
        onChange: logged(commands.setIsAutoAnswer),
      }),
      item({
        id: 'microphone',
        title: texts.muteMicAfterAutoAnswer,
        hint: texts.autoMuteHint,
        isDisabled: !state.isAutoAnswer,
        isActive: state.isAutoMute,
        onChange: logged(commands.setIsAutoMute),
      }),
      item({
        id: 'fullscreen',
        title: texts.activateFullscreenModeAfterAutoAnswer,
        hint: texts.autoFullscreenHint,
        isDisabled: !state.isAutoAnswer,
        isActive: state.isAutoFullscreenMode,
        onChange: logged(commands.setIsAutoFullscreenMode),
      }),
    ],
  };

  // During a call both the hardware switch and the port row below are left out.
  const isInCall = props.hasCallInProgress();
  const { isActiveHardwareNotification, isEmptySerialPorts } = hardware.state;
  // With no ports there is nothing to activate, so the row is disabled, and the port row explains
  // why.
  const hardwareSwitch = item({
    id: 'hardware',
    title: texts.enableHardwareNotification,
    hint: texts.hardwareNotificationHint,
    isDisabled: isEmptySerialPorts,
    isActive: isActiveHardwareNotification,
    onChange: (isOn) =>
      isOn ? hardware.commands.activateHardwareNotification() : hardware.commands.deactivateHardwareNotification(),
  });
  // The port row has three outcomes outside a call: no ports, it appears with a hint in place of
  // the select; ports but the notification off, it is absent; the notification on, it appears with
  // the select.
  const callNotification: SettingsToggleGroupProps = {
    id: 'call-notification',
    title: formatMessage(texts.settingsCallNotification),
    items: [
      item({
        id: 'ringtone',
        title: texts.ringtoneOnCall,
        hint: texts.ringtoneHint,
        isActive: state.isPlayRingtoneOnIncomingCall,
        onChange: logged(commands.setIsPlayRingtoneOnIncomingCall),
      }),
      ...(isInCall ? [] : [hardwareSwitch]),
    ],
    content: !isInCall && (isActiveHardwareNotification || isEmptySerialPorts) && (
      <RowWithHelp label={formatMessage(texts.port)} description={formatMessage(texts.serialPortHint)}>
        <SerialPortsList hardwareNotification={hardware} />
      </RowWithHelp>
    ),
  };

  // The switch is rendered without a condition, since it decides by itself whether to show and has
  // to be mounted to listen for its keys.
  return (
    <SettingsScreen title={formatMessage(texts.settingsCalls)} onBack={props.toAdditionalSettings}>
      <SettingsToggleGroups groups={[duringCall, callWindow, autoAnswer, callNotification]} />
      <OptimizedResolutionSwitch {...props} />
    </SettingsScreen>
  );
});
