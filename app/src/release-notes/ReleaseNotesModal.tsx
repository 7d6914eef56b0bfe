/*
 * Shows the release notes in a dialog whose content is imported dynamically. Two triggers raise
 * the same wish to open: an update range while the notes are enabled, and a request from the
 * shell. The dialog appears when the app has loaded too, so an early wish waits. Closing drops
 * both the wish and the range.
 */
import {
  Button,
  type KeyboardActionsOptions,
  Modal,
  ModalActions,
  ModalActionsItem,
  ModalFooter,
  ModalHeading,
  ModalLayout,
  useKeyboardActions,
} from '@pelora/clients-ui';
import type { ReleaseNotesRange, ReleaseRange } from '@pelora/shell-bridge';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { createLateView, Dialog, useMessages } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';

type Props = Pick<KeyboardActionsOptions, 'actionsOrchestrator'> & {
  actionsPriority: number;
  isPreview: boolean | undefined;
  getReleaseNotes: (range: ReleaseNotesRange) => Promise<string>;
  onShowReleaseNotes: (callback: () => void) => () => void;
  /** Nothing, unless this is the first start after an update. */
  getUpdateRange: () => ReleaseRange | undefined;
  getLocale: () => string;
  hasEnabledReleaseNotes: () => boolean;
  hasLoadedApp: () => boolean;
};

const Content = createLateView(async () => (await import('./late')).ReleaseNotesModalContent, { fetch: 'first-use' });

/** Opens by itself after an update, and whenever the shell's menu asks for it. */
export const ReleaseNotesModal = observer(function ReleaseNotesModal(props: Props) {
  const { onShowReleaseNotes, actionsOrchestrator, actionsPriority, getReleaseNotes, isPreview } = props;
  const formatMessage = useMessages();
  // The function itself is handed over, so React calls it for the initial state on mounting and
  // later renders ignore it.
  const [requestParams, setRequestParams] = useState(props.getUpdateRange);
  const [isWanted, setIsWanted] = useState(false);
  const isOpen = isWanted && props.hasLoadedApp();
  const close = () => {
    setIsWanted(false);
    // They have been read: the switch in the settings opens them no more.
    setRequestParams(undefined);
  };

  const hasNews = requestParams !== undefined && props.hasEnabledReleaseNotes();
  // Only a true `hasNews` has an effect: enabling the notes while the range is unread opens them,
  // but disabling them doesn't close an open dialog.
  useEffect(() => {
    if (hasNews) setIsWanted(true);
  }, [hasNews]);
  // Without a range the content asks the shell for notes with neither `from` nor `to`. The
  // function that `onShowReleaseNotes` returns becomes the effect's cleanup.
  useEffect(
    () =>
      onShowReleaseNotes(() => {
        setRequestParams(undefined);
        setIsWanted(true);
      }),
    [onShowReleaseNotes],
  );
  // This has to stay above the early return, since React needs the same hooks in each render.
  // While the dialog is closed, no Escape handler is passed.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority },
    onPressEscapeButton: isOpen ? close : undefined,
  });

  if (!isOpen) return null;
  return (
    <Dialog zIndexHighest>
      <Modal size="large" height="adaptive" withBackdrop testid={TOUR_TEST_IDS.releaseNotes.overlays.content}>
        <ModalLayout
          header={<ModalHeading centered>{formatMessage(texts.releaseNotes)}</ModalHeading>}
          footer={
            <ModalFooter>
              <ModalActions>
                <ModalActionsItem>
                  <Button rounded size="medium" onClick={close}>
                    {formatMessage(texts.close)}
                  </Button>
                </ModalActionsItem>
              </ModalActions>
            </ModalFooter>
          }
        >
          <Content {...{ requestParams, isPreview, getReleaseNotes }} locale={props.getLocale()} />
        </ModalLayout>
      </Modal>
    </Dialog>
  );
});
