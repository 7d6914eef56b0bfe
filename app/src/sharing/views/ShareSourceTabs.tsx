/*
 * Draws the two tabs that switch between desktop sources and a video file, with a hint below them
 * when macOS full screen hides some sources. A click only calls an action; the active tab is then
 * read back from the view model.
 */
import { IndentationContainer, Tab, TabBar, Text } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import type { ShareViewProps } from './ShareContentPresenter';

const DesktopSourcesTab = observer(function DesktopSourcesTab(view: ShareViewProps) {
  const formatMessage = useMessages();
  const { changeToDesktop } = view.getActions();
  // Both tabs share one disabling flag, so the source kind is locked as a whole and not tab by
  // tab.
  return (
    <Tab active={view.hasDesktopSourceTab()} disabled={view.hasDisabledSourceTabs()} onClick={changeToDesktop}>
      {formatMessage(texts.screensAndWindows)}
    </Tab>
  );
});

const VideoSourceTab = observer(function VideoSourceTab(view: ShareViewProps) {
  const formatMessage = useMessages();
  const { changeToVideo } = view.getActions();
  return (
    <Tab active={view.hasVideoSourceTab()} disabled={view.hasDisabledSourceTabs()} onClick={changeToVideo}>
      {formatMessage(texts.video, { type: '' })}
    </Tab>
  );
});

function MacFullscreenSourcesHint() {
  const formatMessage = useMessages();
  return <Text centered>{formatMessage(texts.leaveFullScreenToGetAllScreenShareSources)}</Text>;
}

/**
 * The hint needs both conditions: it concerns screens and windows, so it stays away from the video
 * tab even in full screen.
 */
export const ShareSourceTabs = observer(function ShareSourceTabs(view: ShareViewProps) {
  return (
    <IndentationContainer top={false} left={false} right={false} bottomSize="small">
      <TabBar variant="rounded" isLabelCasePreserved>
        <DesktopSourcesTab {...view} />
        <VideoSourceTab {...view} />
      </TabBar>
      {view.hasDesktopSourceTab() && view.hasFullScreenModeOnMac() && <MacFullscreenSourcesHint />}
    </IndentationContainer>
  );
});
