/*
 * Draws one card of the call history: who it was, when and how long, a button that copies the
 * number and one that calls it. The history supplies the finished texts and the click handler, so
 * only the layout and the copying are settled here.
 */
import { Button, IconButton, ListItem, Status } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { useCallback } from 'react';

import type { CallHistoryItemViewProps } from '../../call-history';
import { CopyWithTooltip } from '../../invitations';
import { executeAction, useMessages } from '../../shared';
import type { UserProfileActions } from '../../user-profile';

type ProfileActions = Pick<UserProfileActions, 'copyText'>;

function CopyNumberButton({ number, copyText }: ProfileActions & { number: string }) {
  // The anchor is passed as a component type. Without the memo each render would bring a new type,
  // and React would replace the button instead of updating it.
  const Anchor = useCallback(
    ({ onClick }: { onClick: () => void }) => (
      <Button size="smallest" color="dark-gray" icon="share" onClick={onClick}>
        {number}
      </Button>
    ),
    [number],
  );
  // The action takes a promise of the text, so a number that is already at hand is wrapped in one.
  return (
    <CopyWithTooltip
      placement="bottom-start"
      Anchor={Anchor}
      onCopy={() => executeAction(copyText, Promise.resolve(number))}
    />
  );
}

/**
 * The history renders the card with its own props alone, so the action comes in through this
 * closure. Each call returns a new component type: call it once and keep the result, not inside a
 * render.
 */
export const createHomeCallHistoryCard = ({ copyText }: ProfileActions) =>
  function HomeCallHistoryCard({
    title,
    typeIcon,
    status,
    formattedDateAndTime,
    formattedDuration,
    fullNumberToCall,
    isDisabled,
    onClick,
  }: CallHistoryItemViewProps) {
    // A disabled card changes the icon of the call button as well as blocking it. Without a number
    // to call the copy button is left out.
    const formatMessage = useMessages();
    return (
      <ListItem
        readonly
        dense
        disabled={isDisabled}
        graphic={typeIcon}
        secondaryText={
          <>
            <span className="home-history__date">{formattedDateAndTime}&nbsp;</span>
            <span className="home-history__duration">{formattedDuration}</span>
          </>
        }
        secondaryAction={fullNumberToCall && <CopyNumberButton number={fullNumberToCall} copyText={copyText} />}
        meta={
          <IconButton
            size="medium"
            color="blue"
            icon={isDisabled ? 'phone_disabled' : 'call'}
            title={formatMessage(texts.call)}
            disabled={isDisabled}
            onClick={onClick}
          />
        }
      >
        <div className="home-history__title">
          {status && <Status status={status} />}
          <span className="home-history__name">{title}</span>
        </div>
      </ListItem>
    );
  };
