/*
 * Draws a toast that opens itself once it is mounted and tells its owner when it has left.
 * `withTransition` supplies the transition's state along with `activate` and `deactivate`. An
 * effect opens the toast and may start a timer; the timer, a click or the owner's ref then leads
 * to `deactivate`. The toast doesn't remove itself: `onHide` is called after the closing
 * transition, and the owner takes it from there.
 */
import './Snackbar.css';

import { TimeoutRequester } from '@pelora/timeout-requester';
import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';

import { Button, type ButtonProps } from '../../buttons/Button/Button';
import { createBlock } from '../../className';
import { keepWriting, resolveOwnClick } from '../../clicks';
import { type TransitionProps, withTransition } from '../../helpers/withTransition';
import { Icon } from '../../icons/Icon/Icon';
import { IconText, type IconTextProps } from '../../icons/IconText/IconText';

export type SnackbarAction = {
  key: string;
  text: ReactNode;
  color?: ButtonProps['color'];
  callback: () => void;
};

export type SnackbarOptions = {
  /** The message. */
  children?: ReactNode;
  type?: 'info' | 'success' | 'error';
  icon?: string;
  actions?: readonly SnackbarAction[];
  /** The toast leaves by itself after `timeoutHiding`, and at any click on it, one on an action included. */
  autoHide?: boolean;
  /** In ms. With 0 or less it waits for a click. */
  timeoutHiding?: number;
  notClosable?: boolean;
  closeActionText?: string;
  /** A click has closed the toast. */
  onClick?: () => void;
  /** The toast has left, and its owner can remove it. */
  onHide: () => void;
};

type ModifierProps = Pick<SnackbarOptions, 'type'> &
  Record<'open' | 'animating' | 'closing' | 'opening' | 'stacked', boolean>;

/**
 * Typed as a full record, so a new toast type won't compile until it has a colour here. A toast
 * without a type passes no colour to its icon.
 */
const ICON_COLORS: Record<NonNullable<SnackbarOptions['type']>, IconTextProps['colorIcon']> = {
  info: 'primary',
  success: 'green',
  error: 'error',
};

const block = createBlock('snackbar');
const getModifiers = resolveGetBemMods<ModifierProps>({
  settings: ['open', 'animating', 'closing', 'opening', 'stacked'],
  values: ['type'],
});

function AnimatedSnackbar({
  children,
  type,
  icon,
  actions = [],
  autoHide = false,
  timeoutHiding = 5000,
  notClosable = false,
  closeActionText,
  onClick,
  onHide,
  active,
  animating,
  mounted,
  activate,
  deactivate,
  transitionRef,
}: SnackbarOptions & TransitionProps) {
  // The initializer runs once per mounted toast, so every render shares one requester, and a timer
  // started in one render can be cancelled in another.
  const [timer] = useState(() => new TimeoutRequester());
  // True from the opening until `onHide` is called. It is a ref because changing it must not cause
  // a render.
  const isOpened = useRef(false);

  // After each render, since one that is closed as soon as it opens has never been active.
  const reportHidden = useEffectEvent(() => {
    // `active` and `animating` are both false before the opening as well as after the leaving. The
    // ref tells the two apart, so a toast that hasn't opened yet isn't reported as hidden.
    if (!isOpened.current || active || animating) return;
    // Cleared before the call, so that a render set off by `onHide` can't report the same leaving
    // again.
    isOpened.current = false;
    onHide();
  });
  // Must stay above the effect that opens the toast, since effects run in the order they are
  // declared. Below it, this one would find `isOpened` already true while `active` is still false
  // from the same render, and would report the toast as hidden at once.
  useEffect(() => reportHidden());

  // As an effect event it reads the latest props without being a dependency. A new `timeoutHiding`
  // or `onHide` from the owner therefore neither reopens the toast nor restarts its timer.
  const open = useEffectEvent(() => {
    isOpened.current = true;
    activate();
    // The time counts from the start of the opening, transition included. With `autoHide` and the
    // default of 5000 the toast starts to leave five seconds after this line; with 0 no timer is
    // started.
    if (autoHide && timeoutHiding > 0) timer.request(deactivate, timeoutHiding);
  });
  // The cleanup runs when the toast is unmounted or `mounted` changes, so that a pending timer
  // doesn't call `deactivate` on a toast that is gone.
  useEffect(() => {
    if (mounted) open();
    return () => timer.cancelRequest();
  }, [mounted, timer]);

  // Shared by the close button and, with `autoHide`, the whole toast. The timer is cancelled so
  // that it can't ask for the closing a second time. `onClick` is called only here, so a toast
  // closed by its timer or its owner never reports a click.
  const dismiss = () => {
    onClick?.();
    timer.cancelRequest();
    deactivate();
  };
  const hasActions = actions.length > 0;
  // `animating` covers both directions, and `active` tells which: animating while active is
  // opening, animating while inactive is closing. An error with one action is `stacked`; an info
  // with two is not.
  const modifiers = getModifiers({
    type,
    animating,
    open: active,
    closing: animating && !active,
    opening: animating && active,
    stacked: type === 'error' && hasActions,
  });

  // The outer element listens to clicks only with `autoHide`. Without it, a click on an action
  // runs the callback and leaves the toast open, so the owner has to close it. The close button
  // goes through `resolveOwnClick` because its click would otherwise reach the outer `dismiss` too
  // and call `onClick` twice.
  return (
    <div
      className={block(modifiers)}
      onMouseDown={autoHide ? keepWriting : undefined}
      onClick={autoHide ? dismiss : undefined}
    >
      <div ref={transitionRef} className={block.element('surface')} role="status" aria-relevant="additions">
        <div className={block.element('label')}>
          {icon ? (
            <IconText icon={icon} size="small" colorIcon={type && ICON_COLORS[type]}>
              {children}
            </IconText>
          ) : (
            children
          )}
        </div>
        {(hasActions || !notClosable) && (
          <div className={block.element('actions')} aria-atomic="true" onMouseDown={keepWriting}>
            {actions.map(({ key, text, color, callback }) => (
              <Button key={key} size="small" color={color} onClick={callback}>
                {text}
              </Button>
            ))}
            {!notClosable && (
              <button
                type="button"
                className={block.element('dismiss')}
                title={closeActionText}
                onClick={resolveOwnClick(dismiss)}
              >
                <Icon icon="close" size="inherit" />
              </button>
            )}
          </div>
        )}
      </div>
    </div>
  );
}

/** A toast: a short message in the `NotificationsPlaceContainer`. */
export const Snackbar = withTransition<SnackbarOptions>(AnimatedSnackbar, {
  className: block.element('wrapper'),
  transitionPropertyName: 'opacity',
});

/** For an owner that closes the toast itself: its `deactivate` does. */
export type SnackbarReference = InstanceType<typeof Snackbar>;
