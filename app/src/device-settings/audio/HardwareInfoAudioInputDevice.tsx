/*
 * Offers a switch that ties a headset's buttons to the call and, once the headset is synced, a
 * hint listing what the buttons can do. The outermost component reads the hardware state from the
 * store and passes it down as headset. The switch only sends a command; its tick comes from
 * isActiveAutoSync in that same state.
 */
import { CheckboxField, Divider, Icon, IconText, List, ListItem, Menu } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { HardwareSyncState } from '../../media-devices';
import { useMessages } from '../../shared';
import type { WithDevices } from '../contracts';

type WithHeadset = { headset: HardwareSyncState };

function HeadsetSupportedActionsList({ headset }: WithHeadset) {
  const formatMessage = useMessages();
  // The order here is the order on screen. The first two entries exclude each other: with both
  // isMic and isMicInActiveCallOnly set, only the in-call text is shown. A headset with just isMic
  // and isEndActiveCall gets two rows, mic and phone_disabled. The message ids serve as React
  // keys, so no two offered entries may share a text.
  const actions = [
    { isOffered: headset.isMic && !headset.isMicInActiveCallOnly, icon: 'mic', text: texts.micControl },
    { isOffered: headset.isMicInActiveCallOnly, icon: 'mic', text: texts.micControlInActiveCall },
    { isOffered: headset.isAnswerAnIncomingCall, icon: 'phone_callback', text: texts.answerAnIncomingCall },
    { isOffered: headset.isRejectAnIncomingCall, icon: 'phone_missed', text: texts.rejectAnIncomingCall },
    { isOffered: headset.isEndActiveCall, icon: 'phone_disabled', text: texts.endActiveCall },
  ].filter(({ isOffered }) => isOffered);
  return (
    <List dense compact>
      <ListItem readonly>{`${formatMessage(texts.supportedActions)}:`}</ListItem>
      {actions.map(({ icon, text }) => (
        <ListItem key={text.id} readonly graphic={<Icon icon={icon} />}>
          {formatMessage(text)}
        </ListItem>
      ))}
    </List>
  );
}

/**
 * The hint opens on focus as well as on hover, so that it can be reached from the keyboard; this
 * is why its anchor is a real button. Its explicit type keeps it from submitting a surrounding
 * form.
 */
function HeadsetSupportedActionsInfo({ headset }: WithHeadset) {
  const formatMessage = useMessages();
  return (
    <>
      <Divider />
      <Menu
        offsetAlong={4}
        renderAnchor={({ isActive, open, close }) => (
          <button
            type="button"
            className="device-settings__hint"
            aria-expanded={isActive}
            onMouseEnter={open}
            onMouseLeave={close}
            onFocus={open}
            onBlur={close}
          >
            <IconText icon="info" color="gray" colorIcon="gray" size="small">
              {formatMessage(texts.deviceIsSynced)}
            </IconText>
          </button>
        )}
      >
        <HeadsetSupportedActionsList headset={headset} />
      </Menu>
    </>
  );
}

/** Whether the buttons of a supported headset control the call, and what they do. */
export const HardwareInfoAudioInputDevice = observer(function HardwareInfoAudioInputDevice({ store }: WithDevices) {
  const formatMessage = useMessages();
  const headset = store.state.systemDevices.getHardwareSync();
  // The switch picks one of the two command objects and calls execute on it directly, so the
  // method keeps its object.
  const { enableHardwareAutoSync, disableHardwareAutoSync } = store.executableActions;
  // Without a supported headset even the divider is left out. The return has to stay below the
  // hook, since React needs the same hooks on each render.
  if (!headset.isSupportedHardware) return null;
  return (
    <>
      <Divider />
      <CheckboxField
        name="synchronization-with-device"
        label={
          <>
            {formatMessage(texts.hardwareButtonSynchronization)}&nbsp;<sup>β</sup>
          </>
        }
        checked={headset.isActiveAutoSync}
        onChange={(isActive) => (isActive ? enableHardwareAutoSync : disableHardwareAutoSync).execute()}
      />
      {headset.isSyncedHardware && <HeadsetSupportedActionsInfo headset={headset} />}
    </>
  );
});
