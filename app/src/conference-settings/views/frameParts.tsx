/*
 * Supplies the parts that both settings dialogs share: heading, loader, load error and footer. The
 * load error and the footer each bind the keyboard for the dialog, and the dialogs render one or
 * the other, so a single set of key handlers is registered at a time.
 */
import './conferenceSettings.css';

import {
  Button,
  CircularProgress,
  Icon,
  ModalContent,
  ModalHeading,
  Text,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { DialogKeys } from '../../invitations';
import { DialogFooter, useMessages } from '../../shared';
import type { WithSettings } from '../store/ConferenceSettingsModalPresenter';

export type FrameProps = WithSettings & DialogKeys & { isCovered?: boolean };

export function ConferenceSettingsModalHeader() {
  const formatMessage = useMessages();
  return <ModalHeading centered>{formatMessage(texts.editingConference)}</ModalHeading>;
}

export function ConferenceSettingsLoader() {
  return (
    <div className="conference-settings__centre">
      <CircularProgress active size="large" color="primary" />
    </div>
  );
}

/**
 * Without a footer there is nothing to save, so only Escape is bound, and it does the same as the
 * button.
 */
export function ConferenceSettingsLoadError({ settings, actionsOrchestrator, actionsPriority }: FrameProps) {
  const formatMessage = useMessages();
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority },
    onPressEscapeButton: settings.onClose,
  });
  return (
    <ModalContent>
      <div className="conference-settings__centre" role="alert">
        <Icon icon="error" size="medium" color="error" />
        <Text centered color="hint" width={240}>
          {formatMessage(texts.failedToLoadConferenceSettings)}
        </Text>
        <Button size="medium" onClick={settings.onClose}>
          {formatMessage(texts.close)}
        </Button>
      </div>
    </ModalContent>
  );
}

/**
 * Saves or closes by button or by key. While a request runs, closing is blocked by both ways.
 */
export const ConferenceSettingsModalFooter = observer(function ConferenceSettingsModalFooter({
  settings,
  actionsOrchestrator,
  actionsPriority,
  isCovered,
}: FrameProps) {
  const formatMessage = useMessages();
  // Read during render so that the observer follows them, and shared by the buttons and the key
  // handlers so that both obey the same state.
  const isCancelDisabled = settings.hasRequestLoading();
  const isSaveDisabled = settings.hasDisabledSaveButton();
  // Keys do not pass through the buttons, so their disabled state has to be checked again here.
  // While something covers the dialog no handlers are given, and Enter meant for what lies on top
  // does not save the settings.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: actionsPriority },
    onPressEscapeButton: isCovered ? undefined : () => !isCancelDisabled && settings.onClose(),
    onPressEnterButton: isCovered ? undefined : () => !isSaveDisabled && settings.onSaveSettings(),
  });
  return (
    <DialogFooter
      isCancelDisabled={isCancelDisabled}
      disabled={isSaveDisabled}
      onCancel={settings.onClose}
      onClick={settings.onSaveSettings}
    >
      {formatMessage(texts.save)}
    </DialogFooter>
  );
});
