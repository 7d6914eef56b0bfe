import { Button, IconButton } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import type { ReactNode } from 'react';

import { useMessages } from '../messages/MessagesProvider';
import { PanelFrame, type PanelFrameProps } from './PanelFrame';

export type SettingsScreenProps = PanelFrameProps & {
  onBack: () => void;
  /** By default "Done" does what the arrow does. */
  onDone?: () => void;
  hasDone?: boolean;
  isDoneDisabled?: boolean;
  testidDone?: string;
  /** Stands in the place of "Done". */
  action?: ReactNode;
};

/** The frame of a screen below the settings menu: a way back, the title and "Done". */
export function SettingsScreen({
  onBack,
  onDone = onBack,
  hasDone = true,
  isDoneDisabled,
  testidDone,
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
    <Button size="small" disabled={isDoneDisabled} testid={testidDone} onClick={() => onDone()}>
      {formatMessage(messagesDescriptors.done)}
    </Button>
  );
  return <PanelFrame {...frame} start={back} end={action ?? done} />;
}
