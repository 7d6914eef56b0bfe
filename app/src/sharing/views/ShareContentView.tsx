/*
 * Chooses what sharing shows: a loader, the source dialog, the panel of a shared file, or nothing.
 * ShareContentView leaves the loader to LoaderSwitch, and ShareContentPanel then asks the view
 * model about the dialog first and the panel second. The view model travels down by spreading, so
 * its methods have to be own enumerable properties that also work on the copied object.
 */
import './share.css';

import { LayoutMediaPanel, LoaderSwitch, ModalContent } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { ShareViewProps } from './ShareContentPresenter';
import { ShareModal } from './ShareModal';
import { ShareSettingsSection } from './ShareSettingsSection';
import { ShareSourceArea } from './ShareSourceArea';
import { ShareSourceTabs } from './ShareSourceTabs';
import { SharedFilePanelContent } from './ShareVideoContent';

function ShareContentBody({ isSourceList, ...view }: ShareViewProps & { isSourceList: boolean }) {
  return (
    <>
      <ModalContent flex>
        <ShareSourceTabs {...view} />
        <div className={isSourceList ? 'share-dialog__source share-dialog__source--list' : 'share-dialog__source'}>
          <ShareSourceArea {...view} />
        </div>
      </ModalContent>
      <ShareSettingsSection {...view} />
    </>
  );
}

/** The dialog while a source is chosen, the panel while a file is shared, and nothing while a screen is. */
const ShareContentPanel = observer(function ShareContentPanel(view: ShareViewProps) {
  const formatMessage = useMessages();
  // Both are handed on as bare handlers, so they have to work without a receiver.
  const { expandSharePanel, hideWorkspaceBottom } = view.getActions();

  if (view.hasModal()) {
    // A capture stream replaces the list with its preview, so the desktop tab alone is not enough.
    const isSourceList = view.hasDesktopSourceTab() && !view.getCaptureStream();
    // 2 screens and 5 windows give 7. The dialog gets this number only while the list shows, and
    // undefined otherwise.
    const sourceCount = view.getDesktopSources('screen').length + view.getDesktopSources('window').length;
    return (
      <ShareModal
        actionsOrchestrator={view.actionsOrchestrator}
        tab={view.hasDesktopSourceTab() ? 'desktop' : 'video'}
        sourceCount={isSourceList ? sourceCount : undefined}
        isHidden={view.hasHiddenModal()}
        onClose={hideWorkspaceBottom}
      >
        <ShareContentBody {...view} isSourceList={isSourceList} />
      </ShareModal>
    );
  }
  // Reached only without a dialog, so the dialog wins if both could show.
  if (!view.hasAvailablePanelContent()) return null;

  const isHidden = view.hasHiddenResizePanel();
  const toggle = {
    title: formatMessage(isHidden ? texts.expandSharePanel : texts.hideSharePanel),
    onClick: isHidden ? expandSharePanel : hideWorkspaceBottom,
    testid: TOUR_TEST_IDS.sharing.sharePanelResizeHandle,
  };
  return (
    <LayoutMediaPanel isHidden={isHidden} toggle={view.hasVisibleSharePanelControls() ? toggle : undefined}>
      <SharedFilePanelContent {...view} />
    </LayoutMediaPanel>
  );
});

/**
 * Not an observer itself: it passes `hasNoContent` uncalled and leaves the reading of observable
 * state to the components below.
 */
export function ShareContentView(view: ShareViewProps) {
  return <LoaderSwitch hasNoContent={view.hasNoContent} content={<ShareContentPanel {...view} />} />;
}
