/*
 * Wraps the page in one div and, in compact mode, hides the pointer through a modifier once the
 * mouse has rested for `HIDE_DELAY`. Nothing hides before the first move, because only a move
 * starts the countdown.
 */
import './AppFrame.css';

import { resolveGetBemMods } from '@pelora/utils';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { type ReactNode, useEffect, useState } from 'react';

import { createBlock } from '../../className';
import { throttle } from '../../helpers/throttle';

export type AppFrameProps = {
  children?: ReactNode;
  /** The mouse pointer then hides while it rests. */
  isCompact?: boolean;
};

const HIDE_DELAY = 4000;
const MOVE_INTERVAL = 200;

const block = createBlock('app');
const getModifiers = resolveGetBemMods<{ isHiddenCursor: boolean }>({ settings: ['isHiddenCursor'] });

/** Holds the whole page. */
export function AppFrame({ children, isCompact = false }: AppFrameProps) {
  const [isHiddenCursor, setIsHiddenCursor] = useState(false);

  useEffect(() => {
    if (!isCompact) return undefined;
    const hiding = new TimeoutRequester();
    const onMove = throttle(() => {
      setIsHiddenCursor(false);
      hiding.request(() => setIsHiddenCursor(true), HIDE_DELAY);
    }, MOVE_INTERVAL);
    document.addEventListener('mousemove', onMove);
    return () => {
      // The listener goes first and then the throttled call, since either could still ask for a
      // new countdown after the old one is cancelled.
      document.removeEventListener('mousemove', onMove);
      onMove.cancel();
      hiding.cancelRequest();
      // Nothing else would show the pointer again outside compact mode, because the effect then
      // returns early.
      setIsHiddenCursor(false);
    };
  }, [isCompact]);

  return <div className={block(getModifiers({ isHiddenCursor }))}>{children}</div>;
}
