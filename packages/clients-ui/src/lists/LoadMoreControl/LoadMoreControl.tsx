/*
 * Shows one of three things: a progress circle, a button for more, or nothing. It keeps no state,
 * so the owner has to change the flags once `onShowMore` is called.
 */
import { noop } from '@pelora/utils';
import type { ReactNode } from 'react';

import { Actions, ActionsItem } from '../../blocks/Actions/Actions';
import { IndentationContainer } from '../../blocks/IndentationContainer/IndentationContainer';
import { Button } from '../../buttons/Button/Button';
import { CircularProgressSmall } from '../../progress/CircularProgress/placedProgress';
import { useFormatMessage } from '../../translations/TranslationsContext';

export type LoadMoreControlProps = {
  isLoadingMore?: boolean;
  isShowMoreAvailable?: boolean;
  onShowMore?: () => void;
};

/**
 * Calls `onClick` without the click event. A handler passed as undefined falls back to `noop`,
 * too.
 */
export function ListShowMoreButton({ children, onClick = noop }: { children?: ReactNode; onClick?: () => void }) {
  return (
    <IndentationContainer>
      <Actions toCenter>
        <ActionsItem>
          <Button color="gray" icon="more_horiz" onClick={() => onClick()}>
            {children}
          </Button>
        </ActionsItem>
      </Actions>
    </IndentationContainer>
  );
}

/** Stands under a list of which there may be more. */
export function LoadMoreControl({ isLoadingMore, isShowMoreAvailable, onShowMore }: LoadMoreControlProps) {
  const formatMessage = useFormatMessage();
  // Asked first, so that the circle replaces the button even while more is available, and loading
  // can't be asked for twice by it.
  if (isLoadingMore) return <CircularProgressSmall />;
  if (!isShowMoreAvailable) return null;
  return <ListShowMoreButton onClick={onShowMore}>{formatMessage({ id: 'showMore' })}</ListShowMoreButton>;
}
