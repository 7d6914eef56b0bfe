import './WhiteboardPanelContainer.css';

import { ResizePanel } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { useSyncExternalStore } from 'react';

import { TOUR_TEST_IDS } from '../../test-ids';
import { whiteboardLogger } from '../logger';
import { WhiteBoard, type WhiteBoardProps } from './WhiteBoard';

const getMaxHeight = () => Math.round(window.innerHeight * 0.8);

function watchWindowSize(listener: () => void) {
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
}

/** The frame below the workspace, as high as the user last dragged it. */
export const WhiteboardPanelContainer = observer(function WhiteboardPanelContainer(props: WhiteBoardProps) {
  const { appSettingsState, appSettingsCommands } = props.stores;
  const maxHeight = useSyncExternalStore(watchWindowSize, getMaxHeight);
  return (
    <div className="whiteboard-panel" data-testid={TOUR_TEST_IDS.whiteboard.panel}>
      <ResizePanel
        initialHeight={appSettingsState.heightWhiteboard}
        maxHeight={maxHeight}
        onChangeHeight={(height) => void appSettingsCommands.setHeightWhiteboard(height).catch(whiteboardLogger)}
      >
        <WhiteBoard {...props} />
      </ResizePanel>
    </div>
  );
});
