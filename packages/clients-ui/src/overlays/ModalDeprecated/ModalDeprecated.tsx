/*
 * Draws the older dialog frame with its own header and content, under a block name of its own, so
 * classes of the `modal` block don't reach it. As in `Modal`, the frame is a form whose submitting
 * is prevented, with a wrapper and a body inside, but it doesn't animate its size. The header
 * takes its id from the same context as `ModalHeader`, so this frame also names its dialog inside
 * a `PositioningOverlay`.
 */
import './ModalDeprecated.css';

import { preventDefault, resolveGetBemMods } from '@pelora/utils';
import { type MouseEventHandler, type ReactNode, type Ref, useContext } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { DialogTitleContext } from '../dialogTitle';

export type ModalDeprecatedProps = {
  children?: ReactNode;
  size?: 'small' | 'auto';
  fullheight?: boolean;
  thirdHeight?: boolean;
  rounded?: boolean;
  /**
   * Set on the wrapper, so it also gets clicks that bubble up from the body.
   */
  onClick?: MouseEventHandler<HTMLDivElement>;
};

export type ModalDeprecatedHeaderProps = {
  children?: ReactNode;
  /**
   * Only a modifier: in the markup the button stays after the title, and so does its place in the
   * tab order.
   */
  leftSideClose?: boolean;
  centered?: boolean;
  withClose?: boolean;
  closeTitle?: string;
  onCloseClick?: () => void;
};

const block = createBlock('modal-deprecated');
const getModifiers = resolveGetBemMods<ModalDeprecatedProps>({
  settings: ['fullheight', 'thirdHeight'],
  values: ['size'],
});
/**
 * Kept apart from `getModifiers` because `rounded` goes on the body, while size and heights go on
 * the form.
 */
const getBodyModifiers = resolveGetBemMods<ModalDeprecatedProps>({ settings: ['rounded'] });
const getHeaderModifiers = resolveGetBemMods<ModalDeprecatedHeaderProps>({ settings: ['leftSideClose', 'centered'] });

/** The older frame of a dialog. New ones take `Modal`. */
export function ModalDeprecated({
  children,
  size = 'small',
  fullheight = false,
  thirdHeight,
  rounded = false,
  onClick,
}: ModalDeprecatedProps) {
  return (
    <form className={block(getModifiers({ size, fullheight, thirdHeight }))} onSubmit={preventDefault}>
      <div className={block.element('wrapper')} onClick={onClick}>
        <div className={block.element('body', getBodyModifiers({ rounded }))}>{children}</div>
      </div>
    </form>
  );
}

export function ModalContentDEPRECATED({ children, ref }: { children?: ReactNode; ref?: Ref<HTMLDivElement> }) {
  return (
    <div ref={ref} className={block.element('content')}>
      {children}
    </div>
  );
}

/**
 * The close button stands outside the element with the title id, so its title doesn't become part
 * of the dialog's name.
 */
export function ModalDeprecatedHeader({
  children,
  leftSideClose = false,
  centered = false,
  withClose = false,
  closeTitle,
  onCloseClick,
}: ModalDeprecatedHeaderProps) {
  return (
    <div className={block.element('header', getHeaderModifiers({ leftSideClose, centered }))}>
      <div className={block.element(['header', 'content'])} id={useContext(DialogTitleContext)}>
        {children}
      </div>
      {withClose && (
        <div className={block.element(['header', 'action'])}>
          <IconButton color="medium-gray" icon="close" title={closeTitle} onClick={() => onCloseClick?.()} />
        </div>
      )}
    </div>
  );
}
