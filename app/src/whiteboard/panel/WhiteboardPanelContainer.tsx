/*
 * Puts the board into a panel whose height the user can drag. The chosen height starts from the
 * stored setting, and a change goes to the component's state and back to the settings. The limit
 * set by the window is passed separately, so a small window doesn't replace the user's choice.
 */
import './WhiteboardPanelContainer.css';

import { ResizePanel } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { useState, useSyncExternalStore } from 'react';

import { TOUR_TEST_IDS } from '../../test-ids';
import { whiteboardLogger } from '../logger';
import { WhiteBoard, type WhiteBoardProps } from './WhiteBoard';

const INITIAL_HEIGHT = 340;

/**
 * A window 500 pixels high allows 400.
 */
const getMaxHeight = () => Math.round(window.innerHeight * 0.8);

function watchWindowSize(listener: () => void) {
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
}

/** The frame below the workspace, as high as the user last dragged it, or as the window allows meanwhile. */
export const WhiteboardPanelContainer = observer(function WhiteboardPanelContainer(props: WhiteBoardProps) {
  const { appSettingsState, appSettingsCommands } = props.stores;
  const maxHeight = useSyncExternalStore(watchWindowSize, getMaxHeight);
  // The setting is read on the first render only; later changes to it from elsewhere don't move
  // the panel.
  const [height, setHeight] = useState(appSettingsState.heightWhiteboard ?? INITIAL_HEIGHT);
  const keepHeight = (next: number) => {
    // Set before the command, so that the panel follows the drag without waiting for the setting
    // to be stored.
    setHeight(next);
    void appSettingsCommands.setHeightWhiteboard(next).catch(whiteboardLogger);
  };
  return (
    <div className="whiteboard-panel" data-testid={TOUR_TEST_IDS.whiteboard.panel}>
      <ResizePanel height={height} maxHeight={maxHeight} onChangeHeight={keepHeight}>
        <WhiteBoard {...props} />
      </ResizePanel>
    </div>
  );
});
