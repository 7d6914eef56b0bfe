/*
 * Lays out two buttons of equal size as the foot of a dialog. `rounded` goes to both, so that they
 * match, while the other button properties, `disabled` among them, reach only the confirming one.
 */
import {
  Button,
  type ButtonProps,
  ModalActions,
  ModalActionsItem,
  ModalFooter,
  useFormatMessage,
} from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';

/**
 * `raised` and `size` are left out because the footer sets them itself, and the later spread would
 * override them.
 */
type Props = Omit<ButtonProps, 'raised' | 'size'> & { isCancelDisabled?: boolean; onCancel: () => void };

/** "Cancel", and the button that does what the dialog is for. All other properties are that button's. */
export function DialogFooter({ isCancelDisabled, onCancel, ...confirm }: Props) {
  const formatMessage = useFormatMessage();
  return (
    <ModalFooter>
      <ModalActions>
        <ModalActionsItem>
          <Button size="medium" rounded={confirm.rounded} disabled={isCancelDisabled} onClick={() => onCancel()}>
            {formatMessage(texts.cancel)}
          </Button>
        </ModalActionsItem>
        <ModalActionsItem>
          <Button raised size="medium" {...confirm} />
        </ModalActionsItem>
      </ModalActions>
    </ModalFooter>
  );
}
