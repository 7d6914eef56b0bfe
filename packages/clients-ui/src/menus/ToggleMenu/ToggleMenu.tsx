/*
 * Draws an anchor and, while open, a panel next to it in the same DOM subtree rather than through
 * a portal. The open state, held here or by the owner, feeds the positioning hook, whose context
 * then drives the click, dismiss and key handling. Changes from those handlers come back through
 * `setOpenToggle`, the same setter that the anchor's actions use.
 */
import { useClick, useDismiss, useFloating, useInteractions } from '@floating-ui/react';
import { createDebugLogger } from '@pelora/features';

import type { MenuOptions } from '../Menu/Menu';
import { resolveMenuKeys } from '../menuKeys';
import { MenuAnchor, MenuPanel } from '../MenuPanel/MenuPanel';
import { createPlacement, resolveFollowAnchor } from '../useMenu';
import { useOpenToggle } from '../useOpenToggle';
import { useWithheldEnter } from '../useWithheldEnter';

export type ToggleMenuProps = Omit<MenuOptions, 'position' | 'canClose' | 'AllowRenderMenu'>;

const logError = createDebugLogger('ToggleMenu').resolveDebugByMessage('error');
/**
 * Made once for the module, so its identity stays the same between renders; a new function on each
 * render would make `useFloating` tear down and restart its position tracking.
 */
const followAnchor = resolveFollowAnchor(logError);

/** A menu whose panel stands beside its anchor in the page, so it moves, and is clipped, with what is around it. */
export function ToggleMenu({
  renderAnchor,
  children,
  theme,
  zoom,
  inModal,
  dataId,
  testid,
  parentOpen,
  setParentOpen,
  onChangeVisible,
  ...placement
}: ToggleMenuProps) {
  // `actions` holds `open`, `close` and `toggle`, passed on to the anchor as they are.
  const { isOpenToggle, setOpenToggle, ...actions } = useOpenToggle({ parentOpen, setParentOpen, onChangeVisible });
  const { x, y, refs, strategy, context } = useFloating({
    ...createPlacement(placement),
    open: isOpenToggle,
    onOpenChange: setOpenToggle,
    whileElementsMounted: followAnchor,
  });
  // With `capture: true`, an outside press closes the menu even if its handler stops propagation,
  // unlike in `Menu`. Presses on the anchor don't count as outside, so its own click can still
  // toggle the menu closed.
  const { getReferenceProps, getFloatingProps } = useInteractions([
    useClick(context, { ignoreMouse: true }),
    // Before anything else on the page, such as a dialog around, hears of it.
    useDismiss(context, { capture: true }),
  ]);
  useWithheldEnter(context);

  return (
    <MenuAnchor onKeyDown={resolveMenuKeys(context)}>
      <div ref={refs.setReference}>
        {renderAnchor({ isActive: isOpenToggle, referenceProps: getReferenceProps(), ...actions })}
      </div>
      {isOpenToggle && (
        <div
          {...getFloatingProps()}
          ref={refs.setFloating}
          data-testid={testid}
          style={{ position: strategy, top: y, left: x, zIndex: 2 }}
        >
          <MenuPanel
            open
            fullwidth={placement.widthParent}
            inModal={inModal}
            position="static"
            theme={theme}
            zoom={zoom}
            dataId={dataId}
          >
            {children}
          </MenuPanel>
        </div>
      )}
    </MenuAnchor>
  );
}
