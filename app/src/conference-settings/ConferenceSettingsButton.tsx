/*
 * Draws the toolbar button and, while its boolean is true, the settings dialog beside it. Closing
 * unmounts the dialog, and another click mounts a new one. The kind only chooses test ids; all
 * other props go on to the dialog.
 */
import { IconButton, useBoolean } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';

import type { ToolbarKind } from '../live-conference';
import { useMessages } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';
import type { ConferenceSettingsModalInCallProps } from './contracts';
import { ConferenceSettingsModalInCall } from './lateDialogs';

/**
 * The button supplies these two itself: the close handler from its own state, the test id from the
 * kind.
 */
type Props = Omit<ConferenceSettingsModalInCallProps, 'onClose' | 'testid'> & { kind: ToolbarKind };

/** For a moderator's toolbar. */
export function ConferenceSettingsButton({ kind, ...dialog }: Props) {
  const formatMessage = useMessages();
  const [isOpen, open, close] = useBoolean();
  return (
    <>
      <IconButton
        size="medium-small"
        icon="tune"
        title={formatMessage(texts.editConference)}
        testid={TOUR_TEST_IDS.liveConference.settingsButton[kind]}
        onClick={open}
      />
      {isOpen && (
        <ConferenceSettingsModalInCall
          {...dialog}
          testid={TOUR_TEST_IDS.conferenceSettings.overlays[kind]}
          onClose={close}
        />
      )}
    </>
  );
}
