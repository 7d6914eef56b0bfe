/*
 * Shows the button that opens the emoji picker and sends what is picked over the room's channel.
 * `useReactions` supplies both the channel's status and the send function: the button is disabled
 * with a loader until the login is answered, and disabled under an error title after a refusal.
 */
import './ReactionsSender.css';

import { CircularProgress, EmojiPicker, Fab, keepWriting, Menu } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { useMessages } from '../../shared';
import { type ReactionsPorts, useReactions } from '../useReactions';

type Props = {
  ports: ReactionsPorts;
  testIds?: { button: string; picker: string };
  onShowReactionsPanel: (isShown: boolean) => void;
};

/** The bar's button with its picker, which stays open for one reaction after the other. */
export const ReactionsSender = observer(function ReactionsSender({ ports, testIds, onShowReactionsPanel }: Props) {
  const formatMessage = useMessages();
  const { isShownLoader, isNotAvailable, onReactionSelected } = useReactions(ports);
  const [isOpen, setIsOpen] = useState(false);

  // The cleanup reports the closing, so the parent hears `false` also when the view unmounts with
  // its panel open. A new callback while open brings `false` to the old one and `true` to the new
  // one, so pass a stable function.
  useEffect(() => {
    if (!isOpen) return undefined;
    onShowReactionsPanel(true);
    return () => onShowReactionsPanel(false);
  }, [isOpen, onShowReactionsPanel]);

  // Mouse presses on the button and in the picker both bubble up to this wrapper, so one handler
  // keeps the focus in a text field.
  return (
    <div onMouseDown={keepWriting}>
      <Menu
        placement="top"
        position="static"
        offsetAlong={20}
        testid={testIds?.picker}
        parentOpen={isOpen}
        setParentOpen={setIsOpen}
        renderAnchor={({ toggle }) => (
          <Fab
            mini
            color="split-button"
            shape="rounded-square"
            icon="add_reaction"
            active={isOpen}
            title={formatMessage(isNotAvailable ? texts.syncError : texts.reactions)}
            disabled={isShownLoader || isNotAvailable}
            loader={isShownLoader && <CircularProgress active size="small" alignment="center" />}
            testid={testIds?.button}
            onClick={toggle}
          />
        )}
      >
        <div className="reactions-picker" role="group" aria-label={formatMessage(texts.reactions)}>
          <EmojiPicker onSelect={onReactionSelected} />
        </div>
      </Menu>
    </div>
  );
});
