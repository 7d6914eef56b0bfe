/*
 * Draws one chat message: its text with a copy action, author and date, and optionally an avatar
 * and a delete button. Message holds the markup and no state. MessengerMessage either draws it
 * directly as active or goes through FadingMessage, where withTransition supplies the transition
 * props and AnimatedMessage asks for activation once mounted.
 */
import './MessengerMessage.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useEffect } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { isRepeatedClick } from '../../clicks';
import { type TransitionProps, withTransition } from '../../helpers/withTransition';
import { Icon } from '../../icons/Icon/Icon';

export type MessengerMessageProps = {
  /** What was written. */
  children?: ReactNode;
  /**
   * Also the tooltip of its element, which is left out when the text is empty.
   */
  author?: string;
  date?: ReactNode;
  /**
   * Where no avatar is given, a person icon takes its place.
   */
  showAvatar?: boolean;
  avatar?: ReactNode;
  deleteButton?: boolean;
  deleteButtonTitle?: string;
  onDeleteClick?: () => void;
  /** Takes the whole width, however short its content is. */
  isWide?: boolean;
  /** False for one that isn't new: it is there at once, and far cheaper to draw. Must not change. */
  isFadingIn?: boolean;
  /** Usually gives a `CopyTextAction`. */
  renderCopyTextAction: () => ReactNode;
};

/**
 * Partial because a message that doesn't fade gets only active, and neither animating nor
 * transitionRef.
 */
type MessageProps = MessengerMessageProps & Partial<Pick<TransitionProps, 'active' | 'animating' | 'transitionRef'>>;

const block = createBlock('messenger');
const getModifiers = resolveGetBemMods<MessageProps>({ settings: ['active', 'animating', 'isWide'] });

function Message({
  children,
  author = '',
  date,
  showAvatar,
  avatar = <Icon icon="person" />,
  deleteButton = false,
  deleteButtonTitle = '',
  onDeleteClick,
  renderCopyTextAction,
  active,
  animating,
  isWide,
  transitionRef,
}: MessageProps) {
  return (
    <div
      ref={transitionRef}
      className={block.element('message', getModifiers({ active, animating, isWide }))}
      role="listitem"
    >
      <div className={block.element(['message', 'text'])}>
        <div className={block.element(['message', 'text-inner'])}>
          {renderCopyTextAction()}
          <div>{children}</div>
        </div>
        <div className={block.element(['message', 'info'])}>
          {author && (
            <div className={block.element(['message', 'info', 'author'])} title={author}>
              {author}
            </div>
          )}
          <div className={block.element(['message', 'info', 'date'])}>{date}</div>
        </div>
      </div>
      {showAvatar && <div className={block.element(['message', 'avatar'])}>{avatar}</div>}
      {deleteButton && (
        <div className={block.element(['message', 'delete'])}>
          <IconButton
            icon="close"
            size="small"
            title={deleteButtonTitle}
            onClick={(event) => {
              // A double click gives clicks with detail 1 and 2, and only the first deletes;
              // otherwise the second could hit the message that has moved up. A press by key has
              // detail 0 and counts.
              if (!isRepeatedClick(event)) onDeleteClick?.();
            }}
          />
        </div>
      )}
    </div>
  );
}

function AnimatedMessage({ mounted, activate, ...props }: MessengerMessageProps & TransitionProps) {
  // Runs after the commit, and again when mounted turns true; until then activate isn't called.
  useEffect(() => {
    if (mounted) activate();
  }, [mounted, activate]);
  return <Message {...props} />;
}

const FadingMessage = withTransition<MessengerMessageProps>(AnimatedMessage, { transitionPropertyName: 'opacity' });

/** A message of a `MessageList`. */
export function MessengerMessage({ isFadingIn = true, ...props }: MessengerMessageProps) {
  // The two branches are different component types, so a change of isFadingIn would make React
  // mount the message anew and drop the state inside it, such as a copy confirmation that is still
  // showing.
  return isFadingIn ? <FadingMessage {...props} /> : <Message {...props} active />;
}
