import './MessengerMessage.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useEffect } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { type TransitionProps, withTransition } from '../../helpers/withTransition';
import { Icon } from '../../icons/Icon/Icon';

export type MessengerMessageProps = {
  /** What was written. */
  children?: ReactNode;
  author?: string;
  date?: ReactNode;
  showAvatar?: boolean;
  avatar?: ReactNode;
  deleteButton?: boolean;
  deleteButtonTitle?: string;
  onDeleteClick?: () => void;
  /** Usually gives a `CopyTextAction`. */
  renderCopyTextAction: () => ReactNode;
};

const block = createBlock('messenger');
const getModifiers = resolveGetBemMods<TransitionProps>({ settings: ['active', 'animating'] });

function AnimatedMessage({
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
  mounted,
  activate,
  transitionRef,
}: MessengerMessageProps & TransitionProps) {
  useEffect(() => {
    if (mounted) activate();
  }, [mounted, activate]);

  return (
    <div ref={transitionRef} className={block.element('message', getModifiers({ active, animating }))} role="listitem">
      <div className={block.element(['message', 'text'])}>
        <div className={block.element(['message', 'text-inner'])}>
          {renderCopyTextAction()}
          <div>{children}</div>
        </div>
        <div className={block.element(['message', 'info'])}>
          {author && <div className={block.element(['message', 'info', 'author'])}>{author}</div>}
          <div className={block.element(['message', 'info', 'date'])}>{date}</div>
        </div>
      </div>
      {showAvatar && <div className={block.element(['message', 'avatar'])}>{avatar}</div>}
      {deleteButton && (
        <div className={block.element(['message', 'delete'])}>
          <IconButton icon="close" size="small" title={deleteButtonTitle} onClick={() => onDeleteClick?.()} />
        </div>
      )}
    </div>
  );
}

/** A message of a `MessageList`. */
export const MessengerMessage = withTransition<MessengerMessageProps>(AnimatedMessage, {
  transitionPropertyName: 'opacity',
});
