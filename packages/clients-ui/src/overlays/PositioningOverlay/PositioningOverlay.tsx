import './PositioningOverlay.css';

import { TimeoutRequester } from '@pelora/timeout-requester';
import { resolveGetBemMods } from '@pelora/utils';
import { type ReactNode, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react';

import { createBlock } from '../../className';
import { type ClickHandler, resolveOwnClick } from '../../clicks';
import { afterTransition, changeActive, isDocumentVisible } from '../../helpers/withTransition';
import { DialogTitleContext } from '../dialogTitle';
import { useDialogFocus } from './useDialogFocus';

export type PositioningOverlayProps = {
  /** In the page only while the overlay is shown, or still on its way out. */
  children?: ReactNode;
  active?: boolean;
  /** Small, in the corner. */
  minified?: boolean;
  centered?: boolean;
  /** Above all other overlays. */
  zIndexHighest?: boolean;
  fastAnimation?: boolean;
  /** Makes it a dialog: until it closes, the page under it can't be used. */
  withBackdrop?: boolean;
  onClickBackdrop?: ClickHandler;
  /** The overlay has opened and stands still: its content has its real size. */
  onShown?: () => void;
  /** The overlay has left, also when it was closed before it had opened. */
  onHidden?: () => void;
};

const FIRST_DELAY = 100;
const DELAY = 10;

const block = createBlock('positioning-overlay');
const getModifiers = resolveGetBemMods<PositioningOverlayProps & { animating: boolean }>({
  settings: ['centered', 'minified', 'active', 'animating', 'zIndexHighest', 'fastAnimation'],
});

/** Shows, hides and places what floats over the page. Usually it stands in a `Portal` and holds a `Modal`. */
export function PositioningOverlay({
  children,
  active: wantedActive,
  minified: wantedMinified = false,
  centered,
  zIndexHighest,
  fastAnimation = false,
  withBackdrop = false,
  onClickBackdrop,
  onShown,
  onHidden,
}: PositioningOverlayProps) {
  const [{ active, animating, minified }, setState] = useState({ active: false, animating: false, minified: false });
  const contentRef = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const isShown = active || animating;
  const isDialog = withBackdrop && active && !minified;
  const { rememberFocus } = useDialogFocus(contentRef, isDialog);

  const apply = useEffectEvent(() => {
    if (!active) rememberFocus();
    // A busy page may not have drawn the content yet, and a transition needs something to start from.
    contentRef.current?.getBoundingClientRect();
    const shown =
      wantedActive === undefined ? { active, animating } : changeActive({ active, animating }, wantedActive);
    const isMinifying = shown.active && wantedMinified !== minified && isDocumentVisible();
    setState({ active: shown.active, animating: shown.animating || isMinifying, minified: wantedMinified });
    // At rest and hidden, this is reached with nothing to change when the owner has closed what had not opened yet.
    const isClosing = active || animating || wantedMinified === minified;
    if (isClosing && !shown.active && !shown.animating) onHidden?.();
  });

  const [timer] = useState(() => new TimeoutRequester());
  const isApplied = (wantedActive ?? active) === active && wantedMinified === minified;
  const isFirst = useRef(true);
  useEffect(() => {
    if (!isApplied) timer.request(() => apply(), isFirst.current ? FIRST_DELAY : DELAY);
    isFirst.current = false;
  });
  useEffect(() => () => timer.cancelRequest(), [timer]);

  useLayoutEffect(() => {
    if (!animating) return undefined;
    return afterTransition(contentRef.current!, 'transform', () => {
      setState((state) => ({ ...state, animating: false }));
      if (!active) onHidden?.();
    });
  });

  const reportShown = useEffectEvent(() => onShown?.());
  useEffect(() => {
    if (active && !animating) reportShown();
  }, [active, animating]);

  const modifiers = getModifiers({ centered, minified, active, animating, zIndexHighest, fastAnimation });
  return (
    <div className={block(modifiers)}>
      {withBackdrop && (
        <div className={block.element('backdrop', modifiers)} onClick={resolveOwnClick(onClickBackdrop)} />
      )}
      <div
        ref={contentRef}
        className={block.element('content')}
        tabIndex={-1}
        inert={!active}
        role={isDialog ? 'dialog' : undefined}
        aria-modal={isDialog || undefined}
        aria-labelledby={isDialog ? titleId : undefined}
      >
        {isShown && <DialogTitleContext value={titleId}>{children}</DialogTitleContext>}
      </div>
    </div>
  );
}
