import { Button, IconButton } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import type { KeyboardEvent, ReactNode } from 'react';

import { useMessages } from '../messages/MessagesProvider';
import { PanelFrame, type PanelFrameProps } from './PanelFrame';

export type SettingsScreenProps = PanelFrameProps & {
  onBack: () => void;
  /** By default "Done" does what the arrow does. When given, Enter in a text field does it too. */
  onDone?: () => void;
  hasDone?: boolean;
  isDoneDisabled?: boolean;
  /** Stands in the place of "Done". */
  action?: ReactNode;
};

/** One that searches a list on the way isn't the last. */
const TEXT_FIELD = 'input:not([type=checkbox], [type=radio], [type=range], .filter-field-base__input)';

/** The frame of a screen below the settings menu: a way back, the title and "Done". */
export function SettingsScreen({
  onBack,
  onDone,
  hasDone = true,
  isDoneDisabled,
  action,
  ...frame
}: SettingsScreenProps) {
  const formatMessage = useMessages();
  const back = (
    <IconButton
      icon="arrow_back"
      size="medium"
      title={formatMessage(messagesDescriptors.back)}
      onClick={() => onBack()}
    />
  );
  const done = hasDone && (
    <Button size="small" disabled={isDoneDisabled} onClick={() => (onDone ?? onBack)()}>
      {formatMessage(messagesDescriptors.done)}
    </Button>
  );
  const pressDone = (event: KeyboardEvent) => {
    const { key, repeat, target, currentTarget } = event;
    // What a dialog above passes on isn't the panel's.
    const isOwn = target instanceof Element && target.matches(TEXT_FIELD) && currentTarget.contains(target);
    if (key !== 'Enter' || repeat || !isOwn || isDoneDisabled) return;
    event.preventDefault();
    onDone?.();
  };
  return <PanelFrame {...frame} start={back} end={action ?? done} onKeyDown={onDone && pressDone} />;
}
