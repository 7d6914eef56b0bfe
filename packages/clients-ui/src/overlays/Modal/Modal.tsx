/*
 * Draws the frame of a dialog and can animate its body from the old size to the new one. The old
 * size has to be read after rendering but before React changes the page, which
 * `getSnapshotBeforeUpdate` allows and no hook does. Its rectangle goes to `componentDidUpdate`,
 * which measures the new size and starts the animation. `#resizing` keeps that animation, so that
 * the next one or the unmounting can cancel it.
 */
import './Modal.css';

import { preventDefault, resolveGetBemMods } from '@pelora/utils';
import { Component, createRef, type MouseEventHandler, type ReactNode } from 'react';

import { createBlock } from '../../className';

export type ModalProps = {
  /** `ModalLayout`, or the parts of `modalParts`. */
  children?: ReactNode;
  size?: 'small' | 'medium' | 'large' | 'extraLarge' | 'auto';
  height?: 'adaptive' | 'thirdHeight' | 'twoThirdHeight';
  withBackdrop?: boolean;
  /** With an adaptive height: when it changes, the dialog grows or shrinks to its new content, instead of jumping. */
  sizeTransitionKey?: unknown;
  testid?: string;
  onClick?: MouseEventHandler<HTMLDivElement>;
};

const RESIZE_DURATION = 180;

const block = createBlock('modal');
const getModifiers = resolveGetBemMods<ModalProps & { isSizeAnimated: boolean }>({
  settings: ['withBackdrop', 'isSizeAnimated'],
  values: ['size', 'height'],
});

/**
 * Only `undefined` switches the animation off; `null`, 0 and an empty string count as keys.
 */
const hasAnimatedSize = ({ height, sizeTransitionKey }: ModalProps) =>
  height === 'adaptive' && sizeTransitionKey !== undefined;

/** The frame of a dialog, inside a `PositioningOverlay`. */
export class Modal extends Component<ModalProps> {
  readonly #bodyRef = createRef<HTMLDivElement>();
  #resizing: Animation | undefined;

  /**
   * A running animation still counts in this measurement. If a change comes when the body has
   * grown from 80px to 120px on its way to 160px, the next animation starts at 120px.
   */
  override getSnapshotBeforeUpdate(previous: ModalProps): DOMRect | null {
    const isChanged = previous.sizeTransitionKey !== this.props.sizeTransitionKey;
    return isChanged && hasAnimatedSize(this.props) ? (this.#bodyRef.current?.getBoundingClientRect() ?? null) : null;
  }

  override componentDidUpdate(_previous: ModalProps, _state: unknown, before: DOMRect | null) {
    const body = this.#bodyRef.current;
    if (before && body) this.#animateSize(body, before);
  }

  override componentWillUnmount() {
    this.#resizing?.cancel();
  }

  #animateSize(body: HTMLElement, before: DOMRect) {
    this.#resizing?.cancel();
    // Measured after cancelling, or this would be a size halfway through the old animation instead
    // of that of the new content.
    const after = body.getBoundingClientRect();
    const isMeasured = [before.width, before.height, after.width, after.height].every((length) => length > 0);
    const isSame = before.width === after.width && before.height === after.height;
    if (!isMeasured || isSame || matchMedia('(prefers-reduced-motion: reduce)').matches) return;

    // The animation has no fill, so at its end all three properties fall away and the body has its
    // natural size again.
    const keyframes = [before, after].map(({ width, height }) => ({
      width: `${width}px`,
      height: `${height}px`,
      '--scroll-content-overflow-y': 'hidden',
    }));
    this.#resizing = body.animate(keyframes, { duration: RESIZE_DURATION, easing: 'ease-out' });
  }

  override render() {
    const { children, size = 'small', height, withBackdrop = false, testid, onClick } = this.props;
    const isSizeAnimated = hasAnimatedSize(this.props);
    return (
      <form className={block(getModifiers({ size, height, withBackdrop, isSizeAnimated }))} onSubmit={preventDefault}>
        <div className={block.element('wrapper')} onClick={onClick}>
          <div ref={this.#bodyRef} className={block.element('body')} data-testid={testid}>
            {children}
          </div>
        </div>
      </form>
    );
  }
}
