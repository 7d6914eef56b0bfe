/*
 * Puts the microphone and camera buttons into the footer, with a settings menu beside each of
 * them. A store made for the control holds the device states and the flags of the open menus; the
 * buttons act on it, and the menus open and close through its flags. What becomes visible is
 * reported outward twice, to the app state and to the footer's callbacks.
 */
import './media.css';

import { Menu, SplitButton, SplitButtons, SplitButtonsItem } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';

import type { ConnectionKind } from '../../../connection';
import type { FooterProps } from '../../../layout';
import { useMessages } from '../../../shared';
import { TOUR_TEST_IDS } from '../../../test-ids';
import { createCommandRunner } from '../../commands';
import type { DeviceControlSlots } from '../../slots';
import type { WithStores } from '../../stores';
import { CamButton, MicButton } from './DeviceButtons';
import { CamFastSettings, MicFastSettings } from './FastSettings';
import { UserMediaActionsStore } from './UserMediaActionsStore';

type Props = WithStores & { kind?: ConnectionKind; controls: DeviceControlSlots; callbacks: FooterProps };

type DeviceActionProps = {
  button: ReactNode;
  menuTitle: string;
  menu: ReactNode;
  isOpen: boolean;
  setIsOpen: (isOpen: boolean) => void;
  onChangeVisible: (isVisible: boolean) => void;
};

const run = createCommandRunner('CallActionsMedia');

/** A button, and beside it the arrow that opens its menu. A menu that goes with its bar is reported as closed. */
function DeviceAction({ button, menuTitle, menu, isOpen, setIsOpen, onChangeVisible }: DeviceActionProps) {
  // The parent passes a new arrow on each render. As an effect event it is called in its latest
  // form without being a dependency, so a redraw does not report a close and a reopening.
  const report = useEffectEvent(onChangeVisible);
  useEffect(() => {
    if (!isOpen) return undefined;
    report(true);
    // Runs when `isOpen` turns false and also on unmount, so a reported `true` is followed by a
    // `false`.
    return () => report(false);
  }, [isOpen]);
  return (
    <SplitButtons joined withoutSplit>
      <SplitButtonsItem>{button}</SplitButtonsItem>
      <SplitButtonsItem>
        <Menu
          placement="top"
          offsetAlong={20}
          zoom="mini"
          parentOpen={isOpen}
          setParentOpen={setIsOpen}
          renderAnchor={({ toggle }) => (
            <div className="call-media__arrow">
              <SplitButton type="call-action" colorIcon="gray" title={menuTitle} active={isOpen} onClick={toggle} />
            </div>
          )}
        >
          {menu}
        </Menu>
      </SplitButtonsItem>
    </SplitButtons>
  );
}

/** Microphone and camera with their menus. Without `kind` they stand outside a call. */
export const CallActionsMedia = observer(function CallActionsMedia({ stores, kind, controls, callbacks }: Props) {
  const formatMessage = useMessages();
  // The store keeps the `kind` of the first render, so a switch to another call needs a new
  // instance; the call bar sees to it with a key.
  const [store] = useState(() => new UserMediaActionsStore(stores, kind));
  const { onShowAlert, onHideAlert } = callbacks;
  // The two callbacks are listed instead of the `callbacks` object, so a new object with the same
  // functions does not restart the store.
  useEffect(() => store.start({ onShowAlert, onHideAlert }), [store, onShowAlert, onHideAlert]);

  const { appState, appStateCommands, appSettingsState, navigation } = stores;
  // Super compact mode closes an open menu through `isOpen` and leaves the flag as it is, so the
  // menu comes back when the mode ends if the flag is still set.
  const hasMenus = !appSettingsState.isSuperCompactMode;
  const { microphoneButton, cameraButton } = TOUR_TEST_IDS.inCall;
  // Closes both menus, whichever was open, so that neither lies over the panel just opened.
  const leaveFor = (openPanel: () => void) => () => {
    openPanel();
    store.set({ isOpenFastSettingsMic: false, isOpenFastSettingsCam: false });
  };
  const menu = { stores, controls };
  // Setting one flag also clears the other, so the menus replace each other: with the camera menu
  // open, opening the microphone's sets its flag to true and the camera's to false.
  return (
    <div className="call-media">
      {appState.componentsManager.hasAvailableMic() && (
        <DeviceAction
          button={<MicButton store={store} testid={microphoneButton[kind ?? 'media']} />}
          menuTitle={formatMessage(texts.audioSettings)}
          menu={<MicFastSettings {...menu} onOpenSettings={leaveFor(navigation.toSettingsAudioAside)} />}
          isOpen={hasMenus && store.flags.isOpenFastSettingsMic}
          setIsOpen={(isOpen) => store.set({ isOpenFastSettingsMic: isOpen, isOpenFastSettingsCam: false })}
          onChangeVisible={(isVisible) => {
            run(() => appStateCommands.setIsOpenFastSettingsMic(isVisible));
            callbacks.onChangeVisibleMicSettings(isVisible);
          }}
        />
      )}
      {appState.componentsManager.hasAvailableVideoCam() && (
        <DeviceAction
          button={<CamButton store={store} testid={cameraButton[kind ?? 'media']} />}
          menuTitle={formatMessage(texts.videoSettings)}
          menu={<CamFastSettings {...menu} onOpenSettings={leaveFor(navigation.toSettingsVideoAside)} />}
          isOpen={hasMenus && store.flags.isOpenFastSettingsCam}
          setIsOpen={(isOpen) => store.set({ isOpenFastSettingsCam: isOpen, isOpenFastSettingsMic: false })}
          onChangeVisible={(isVisible) => {
            run(() => appStateCommands.setIsOpenFastSettingsCam(isVisible));
            callbacks.onChangeVisibleCamSettings(isVisible);
          }}
        />
      )}
    </div>
  );
});
