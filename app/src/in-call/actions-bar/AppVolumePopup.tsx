/*
 * Shows the volume slider in a popup above the mute button while the pointer is over either of
 * them. One open flag drives the menu, and a delayed close bridges the gap between the two.
 */
import { Menu, useDebouncedCallback } from '@pelora/clients-ui';
import { useState } from 'react';

import { createLateView } from '../../shared';
import type { WithStores } from '../stores';
import { MuteAppMediaAction } from './MuteAppMediaAction';

/** Time enough to move the pointer from the button up to the slider. */
const CLOSE_DELAY = 1000;

const VolumeSlider = createLateView<WithStores>(async () => (await import('../late')).CallActionsAppVolume);

export function AppVolumePopup({ stores }: WithStores) {
  const [isOpen, setIsOpen] = useState(false);
  const closeSoon = useDebouncedCallback(() => setIsOpen(false), CLOSE_DELAY, []);
  // Both the button and the popup get these handlers: leaving the button starts the delay, and
  // entering the popup 400 ms later cancels it, so the popup stays open.
  const hover = {
    onMouseEnter: () => {
      closeSoon.cancel();
      setIsOpen(true);
    },
    onMouseLeave: () => closeSoon(),
  };
  const { appSettingsState, appSettingsCommands } = stores;
  return (
    <Menu
      theme="tooltip"
      placement="top"
      offsetAlong={20}
      parentOpen={isOpen}
      setParentOpen={setIsOpen}
      renderAnchor={() => (
        <MuteAppMediaAction {...hover} appSettingsState={appSettingsState} appSettingsCommands={appSettingsCommands} />
      )}
    >
      <div className="call-bar__volume" {...hover}>
        <VolumeSlider stores={stores} />
      </div>
    </Menu>
  );
}
