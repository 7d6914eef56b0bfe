/*
 * Shows a dialog with a select of channels and reports the one that is to stay. The choice is held
 * locally until the confirming button or Enter passes it to onApply, so nothing outside changes
 * before that. Cancel and Escape call onCancel instead, and closing the dialog is left to the
 * caller in both cases.
 */
import {
  Button,
  Modal,
  ModalActions,
  ModalActionsItem,
  ModalFooter,
  ModalHeading,
  ModalLayout,
  Select,
  SelectOption,
  Text,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { useState } from 'react';

import { ACTIONS_PRIORITY, useMessages } from '../../shared';
import type { InterpretationChannel } from '../../user-profile';
import type { WithKeyboard } from '../contracts';
import { type ChannelChoice, toChoice } from './ChannelsSelectionState';

type Props = WithKeyboard & {
  heading: string;
  channels: readonly InterpretationChannel[];
  initialChoice: ChannelChoice | undefined;
  /**
   * Receives a list of one choice, or an empty one if nothing was picked.
   */
  onApply: (choices: ChannelChoice[]) => void;
  onCancel: () => void;
};

/** Asks which of several channels is to stay. */
export function SingleChannelModeModal({
  heading,
  channels,
  initialChoice,
  actionsOrchestrator,
  onApply,
  onCancel,
}: Props) {
  const formatMessage = useMessages();
  // Read on mount only, so a change of the prop does not move the select while the dialog is open.
  // Keeping the whole initial choice preserves its isQuieter when it is applied as it stands.
  const [pending, setPending] = useState(initialChoice ? [initialChoice] : []);
  const apply = () => onApply(pending);
  // Enter and Escape do the same as the two footer buttons.
  useKeyboardActions({
    actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: onCancel,
    onPressEnterButton: apply,
  });
  const footer = (
    <ModalFooter>
      <ModalActions>
        <ModalActionsItem>
          <Button onClick={onCancel}>{formatMessage(texts.cancel)}</Button>
        </ModalActionsItem>
        <ModalActionsItem>
          <Button raised onClick={apply}>
            {formatMessage(texts.enableSingleChannelMode)}
          </Button>
        </ModalActionsItem>
      </ModalActions>
    </ModalFooter>
  );
  // The select reports an id, and filtering the channels by it gives the list that onApply
  // expects. An id that is no longer among them gives an empty list.
  return (
    <Modal withBackdrop size="medium">
      <ModalLayout header={<ModalHeading>{heading}</ModalHeading>} footer={footer}>
        <div className="device-settings">
          <Text type="small" color="hint">
            {formatMessage(texts.switchSingleChannelMode)}
          </Text>
          <Select
            title={heading}
            value={pending[0]?.id ?? ''}
            onChange={(chosenId) => setPending(channels.filter(({ id }) => id === chosenId).map(toChoice))}
          >
            {/* Otherwise the first channel would look chosen while none is. */}
            {pending.length === 0 && (
              <SelectOption hidden value="">
                {formatMessage(texts.notSelected)}
              </SelectOption>
            )}
            {channels.map(({ id, title }) => (
              <SelectOption key={id} value={id}>
                {title}
              </SelectOption>
            ))}
          </Select>
        </div>
      </ModalLayout>
    </Modal>
  );
}
