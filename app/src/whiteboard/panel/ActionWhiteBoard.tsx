/*
 * Shows the button that opens and closes the board in the workspace. It holds no state of its own:
 * whether the board is open comes from the workspace router in the stores, and a click changes
 * that through the commands. Two effects close the board without a click, and both go through
 * closeBoard, which does nothing unless the board is what the workspace shows.
 */
import { Fab } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { OfConnection, WhiteboardStores } from '../stores';

const logFailure = createDebugLogger('ActionWhiteBoard').resolveDebugByMessage('error');

/** Leaves the screen sharing alone, which shares the place with the board. */
async function closeBoard({ appState, appStateCommands }: WhiteboardStores): Promise<void> {
  if (appState.workspaceBottomRouter.isWhiteBoardOpened) await appStateCommands.setWorkspaceHidden();
}

/** Opens and closes the board, and closes it when it goes itself. */
export const ActionWhiteBoard = observer(function ActionWhiteBoard({ stores, kind }: OfConnection) {
  const formatMessage = useMessages();
  const { appState, appStateCommands: commands, appSettingsState } = stores;
  // `kind` picks the store by name: "session" reads sessionConferenceStore.
  const { isEnabledWhiteboard } = stores[`${kind}ConferenceStore`].conferenceFeatures;
  useEffect(() => {
    if (!isEnabledWhiteboard) closeBoard(stores).catch(logFailure);
  }, [stores, isEnabledWhiteboard]);
  // The effect does its work in the cleanup alone, so it closes the board on unmount, and in the
  // old stores when others are passed.
  useEffect(() => () => void closeBoard(stores).catch(logFailure), [stores]);

  const isOpen = appState.workspaceBottomRouter.isWhiteBoardOpened;
  // In compact mode the button can close an open board but not open one.
  const isCompact = appSettingsState.isCompactOrSuperCompactMode;
  const toggle = () => (isOpen ? commands.setWorkspaceHidden() : commands.setWorkspaceWhiteBoardOpened());
  return (
    <Fab
      mini
      color="split-button"
      shape="rounded-square"
      icon="filter_frames"
      active={isOpen}
      disabled={isCompact && !isOpen}
      title={formatMessage(isCompact ? texts.notAvailableInFullScreen : texts.whiteboardDemonstration)}
      testid={TOUR_TEST_IDS.whiteboard.action[kind]}
      onClick={() => void toggle().catch(logFailure)}
    />
  );
});
