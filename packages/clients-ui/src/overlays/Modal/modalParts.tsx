/*
 * Provides the parts that a dialog is put together from. They use the same `modal` block name as
 * `Modal` and `ModalLayout`, and rely on the stylesheet that `Modal` imports. They hold no state;
 * what ties them to the overlay is the title id, which `PositioningOverlay` passes down by context
 * and `ModalHeader` puts on its content, so that the dialog is named after it.
 */
import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, type Ref, useContext } from 'react';

import { ScrollContent } from '../../blocks/ScrollContent/ScrollContent';
import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { Heading } from '../../text/Heading/Heading';
import { DialogTitleContext } from '../dialogTitle';

export type ModalContentProps = {
  children?: ReactNode;
  withScroll?: boolean;
  flex?: boolean;
  /**
   * Leads to the outer `div`, on which `ModalLayout` sets the greatest height.
   */
  ref?: Ref<HTMLDivElement>;
};

export type ModalHeaderProps = { children?: ReactNode; centered?: boolean };

export type ModalHeadingProps = ModalHeaderProps & {
  /** Without it there is no close button. */
  onClose?: () => void;
  closeTitle?: string;
};

export type ModalFooterProps = {
  children?: ReactNode;
  /** When false, the footer keeps its place but isn't seen. */
  visibility?: boolean;
};

export type ModalActionsItemProps = {
  children?: ReactNode;
  /** "left": apart from the other actions. */
  direction?: 'left' | 'right';
};

const block = createBlock('modal');
const getContentModifiers = resolveGetBemMods<ModalContentProps>({ settings: ['withScroll', 'flex'] });
const getHeaderModifiers = resolveGetBemMods<ModalHeaderProps>({ settings: ['centered'] });
const getFooterModifiers = resolveGetBemMods<ModalFooterProps>({ settings: ['visibility'] });
const getItemModifiers = resolveGetBemMods<ModalActionsItemProps>({ values: ['direction'] });

/**
 * Switching `withScroll` on a mounted dialog puts another component around the children, so React
 * mounts them anew and their state is lost.
 */
export function ModalContent({ children, withScroll, flex, ref }: ModalContentProps) {
  return (
    <div ref={ref} className={block.element('content', getContentModifiers({ withScroll, flex }))}>
      {withScroll ? <ScrollContent>{children}</ScrollContent> : children}
    </div>
  );
}

/**
 * One header per dialog: a second one would repeat the id. `useContext` is a hook, so it has to
 * stay where each render reaches it.
 */
export function ModalHeader({ children, centered }: ModalHeaderProps) {
  return (
    <div className={block.element('header', getHeaderModifiers({ centered }))}>
      <div className={block.element(['header', 'content'])} id={useContext(DialogTitleContext)}>
        {children}
      </div>
    </div>
  );
}

/**
 * The heading goes through `ModalHeader` and so also names the dialog. `onClose` is called without
 * the click event.
 */
export function ModalHeading({ children, centered, onClose, closeTitle }: ModalHeadingProps) {
  return (
    <ModalHeader centered={centered}>
      <Heading type="modal">{children}</Heading>
      {onClose && (
        <IconButton color="gray" icon="close" size="medium-small" title={closeTitle} onClick={() => onClose()} />
      )}
    </ModalHeader>
  );
}

/**
 * `visibility` changes only the modifier. The children stay mounted and keep their state.
 */
export function ModalFooter({ children, visibility = true }: ModalFooterProps) {
  return <div className={block.element('footer', getFooterModifiers({ visibility }))}>{children}</div>;
}

/** A quieter row below the footer. */
export function ModalSecondaryFooter({ children }: { children?: ReactNode }) {
  return <div className={block.element('secondary-footer')}>{children}</div>;
}

/** A row of `ModalActionsItem`, in the footer. */
export function ModalActions({ children }: { children?: ReactNode }) {
  return <div className={block.element('actions')}>{children}</div>;
}

export function ModalActionsItem({ children, direction }: ModalActionsItemProps) {
  return <div className={block.element(['actions', 'item'], getItemModifiers({ direction }))}>{children}</div>;
}
