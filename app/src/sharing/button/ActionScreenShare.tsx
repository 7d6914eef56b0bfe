/*
 * Draws the button that opens the share workspace or stops a running share, and joins a second one
 * to it while the system's sound can be switched. What is shown is worked out from the stores
 * during render, so the observers redraw when the call, the share or the sound changes. The click
 * handlers only send commands; their effect comes back through the stores.
 */
import { Fab, SplitButtons, SplitButtonsItem } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { ConnectionKind } from '../../connection';
import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import { getConnection, type SharingStores } from '../stores';

type Props = { stores: SharingStores; kind: ConnectionKind };

const logFailure = createDebugLogger('ActionScreenShare').resolveDebugByMessage('error');

/**
 * The call is asked first, and `&&` ends at the first no, so the session snapshot is read only
 * while a call is active. The same answer decides whether the sound button is drawn and whether
 * its click counts.
 */
function hasAvailableCaptureAudio({ stores, kind }: Props): boolean {
  const { state } = getConnection(stores, kind);
  const sharing = stores.mediaSharingManager.state;
  return (
    state.hasCallActive() &&
    state.getCallSessionSnapshot().isAvailableSendingMedia &&
    stores.shellApi.isSupportedAudioCapture &&
    sharing.hasScreenShareAvailable() &&
    sharing.hasAvailableDesktopAudio()
  );
}

const CaptureAudioAction = observer(function CaptureAudioAction(props: Props) {
  const formatMessage = useMessages();
  const { state, commands } = props.stores.mediaSharingManager;
  const isOn = state.hasEnabledCaptureAudio();
  const title = formatMessage(isOn ? texts.doNotUseSystemSound : texts.useSystemSound);
  const toggle = () => {
    // Asked again at the click, because the call or the share may have ended since the last
    // render.
    if (hasAvailableCaptureAudio(props)) commands.toggleCaptureAudioEnabled();
  };
  return (
    <Fab mini flat color="split-button" icon="sensors" active={isOn} title={title} ariaLabel={title} onClick={toggle} />
  );
});

const ShareButton = observer(function ShareButton({ stores, kind, isJoined }: Props & { isJoined?: boolean }) {
  const formatMessage = useMessages();
  const { mediaSharingManager: manager, appState, appStateCommands, appSettingsState } = stores;
  const look = { mini: true, icon: 'screen_share', shape: isJoined ? undefined : 'rounded-square' } as const;
  // A running share is looked at before the obstacles, so that it can be stopped even in a mode
  // where none could be started.
  if (manager.state.hasShareAvailable()) {
    const stop = () => void manager.commands.resetShare().catch(logFailure);
    return <Fab {...look} color="red" title={formatMessage(texts.stopDemonstration)} onClick={stop} />;
  }
  // Either the text that says why sharing is impossible, or false. The call type wins: an
  // audio-only call in compact mode shows the licence text. With false the button is enabled and
  // has its usual title.
  const obstacle = getConnection(stores, kind).state.hasAudioOnlyCallType()
    ? texts.screenShareDisabledDueToLackOfLicense
    : appSettingsState.isCompactOrSuperCompactMode && texts.notAvailableInFullScreen;
  // The handler doesn't wait for the command, so a rejection has to be caught here or it would go
  // unhandled.
  const open = () => void appStateCommands.setWorkspaceShareOpened().catch(logFailure);
  return (
    <Fab
      {...look}
      color="split-button"
      active={appState.workspaceBottomRouter.isShareOpened}
      disabled={Boolean(obstacle)}
      title={formatMessage(obstacle || texts.screenDemonstration)}
      testid={TOUR_TEST_IDS.sharing.openShareAction[kind]}
      onClick={open}
    />
  );
});

/** Opens the dialog, and is the way to stop while something is shared. */
export const ActionScreenShare = observer(function ActionScreenShare(props: Props) {
  // The sound button appears only beside a share that can be stopped or opened, never alone.
  // `isJoined` leaves out the rounded square that the single button has.
  return (
    <div data-testid={TOUR_TEST_IDS.sharing.startShareAction[props.kind]}>
      {hasAvailableCaptureAudio(props) ? (
        <SplitButtons joined>
          <SplitButtonsItem>
            <ShareButton {...props} isJoined />
          </SplitButtonsItem>
          <SplitButtonsItem>
            <CaptureAudioAction {...props} />
          </SplitButtonsItem>
        </SplitButtons>
      ) : (
        <ShareButton {...props} />
      )}
    </div>
  );
});
