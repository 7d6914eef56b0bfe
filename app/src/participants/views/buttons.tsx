/*
 * The icon buttons of a row. RowButton translates the title and shows a spinner while its command
 * is under way. MediaToggle builds on it for a device that can be muted: it picks the command by
 * the present state and shows the wait until the title changes or the time runs out.
 */
import { CircularProgress, IconButton, type IconButtonProps, useFormatMessage, useTimedFlag } from '@pelora/clients-ui';
import type { MessageDescriptor } from '@pelora/translations';
import { useState } from 'react';

import type { MediaState } from './mediaState';

/** For so long, at most, a button shows that its command is under way. */
export const ACTION_LOADING_MS = 4000;

type RowButtonProps = Pick<IconButtonProps, 'icon' | 'color' | 'disabled'> & {
  title: MessageDescriptor;
  isPending?: boolean;
  onClick: () => void;
};

/**
 * `onClick` is called without the event, so a handler with optional parameters can't take it for
 * an argument.
 */
export function RowButton({ title, isPending, onClick, ...button }: RowButtonProps) {
  const formatMessage = useFormatMessage();
  return (
    <IconButton
      {...button}
      size="medium-small"
      title={formatMessage(title)}
      loader={isPending && <CircularProgress active size="small" alignment="center" />}
      onClick={() => onClick()}
    />
  );
}

export function MediaToggle({
  state: { icon, color, title, isMuted },
  onEnable,
  onDisable,
}: {
  state: MediaState;
  onEnable: () => void;
  onDisable: () => void;
}) {
  const [isRecent, begin] = useTimedFlag(false, ACTION_LOADING_MS);
  // The title changes with either side's switch, and that ends the wait.
  const [titleAtClick, setTitleAtClick] = useState<MessageDescriptor>();
  // Setting state while rendering makes React render again at once. The first check ends that, as
  // the value is then undefined.
  if (titleAtClick && titleAtClick !== title) setTitleAtClick(undefined);
  const isPending = isRecent && titleAtClick === title;
  const toggle = () => {
    setTitleAtClick(title);
    begin();
    (isMuted ? onEnable : onDisable)();
  };
  return <RowButton icon={icon} color={color} title={title} isPending={isPending} onClick={toggle} />;
}
