/*
 * Renders a share button that copies the link to one room and then confirms it with a tooltip.
 * `CopyWithTooltip` does the timing; it gets the button as its anchor and the copy action bound to
 * the room.
 */
import { IconButton } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { useMemo } from 'react';

import { useMessages } from '../../shared';
import { CopyWithTooltip } from './CopyWithTooltip';

export type CopyConferenceLinkButtonProps = {
  /** Without one there is no button. */
  room: string | undefined;
  copyConnectionLink: (conference: { room: string }) => Promise<unknown>;
  testid?: string;
};

const createAnchor = (testid: string | undefined) =>
  function CopyLinkAnchor({ onClick }: { onClick: () => void }) {
    const formatMessage = useMessages();
    return (
      <IconButton
        size="medium-small"
        icon="share"
        title={formatMessage(texts.copyConnectionLink)}
        testid={testid}
        onClick={onClick}
      />
    );
  };

export function CopyConferenceLinkButton({ room, copyConnectionLink, testid }: CopyConferenceLinkButtonProps) {
  // The anchor is a component type, so a new one on each render would make React remount the
  // button. The hook stands before the early return so that it runs with or without a room.
  const Anchor = useMemo(() => createAnchor(testid), [testid]);
  if (!room) return null;
  return (
    <CopyWithTooltip
      Anchor={Anchor}
      placement="bottom-start"
      offsetAlong={10}
      onCopy={() => copyConnectionLink({ room })}
    />
  );
}
