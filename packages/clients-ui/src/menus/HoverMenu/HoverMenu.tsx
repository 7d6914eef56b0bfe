/*
 * Ties a panel to the pointer with Floating UI. The hover hook reports through `onOpenChange`,
 * which sets the state here; the state mounts the panel in a portal, and the library's coordinates
 * place it. The props that are not about placement, such as `theme`, go on to MenuPanel.
 */
import { autoUpdate, safePolygon, useFloating, useHover, useInteractions } from '@floating-ui/react';
import { type ReactNode, useState } from 'react';

import { MenuAnchor, MenuPanel, type MenuPanelProps } from '../MenuPanel/MenuPanel';
import { Portal } from '../Portal/Portal';
import { createPlacement, type PlacementOptions } from '../useMenu';

export type HoverMenuProps = Pick<MenuPanelProps, 'children' | 'position' | 'theme' | 'inModal'> &
  Pick<PlacementOptions, 'placement' | 'isFlip'> & {
    renderAnchor: () => ReactNode;
    /** Pixels between anchor and panel. */
    offsetMain?: number;
    /** Pixels by which the panel is moved along the anchor's edge. */
    offsetCross?: number;
  };

/**
 * Keeps the panel open while the pointer crosses from the anchor towards it; otherwise leaving the
 * anchor would close it before the pointer arrives.
 */
const closeOutsidePolygon = safePolygon();

/** A panel that is open while the pointer is on its anchor or on the panel. */
export function HoverMenu({
  renderAnchor,
  placement,
  isFlip,
  offsetMain,
  offsetCross,
  children,
  ...look
}: HoverMenuProps) {
  const [isOpen, setIsOpen] = useState(false);
  const { x, y, refs, strategy, context } = useFloating({
    ...createPlacement({ placement, isFlip, offsetAlong: offsetMain, offsetAway: offsetCross }),
    open: isOpen,
    onOpenChange: setIsOpen,
    whileElementsMounted: autoUpdate,
  });
  // Both sets of props must reach their elements, together with the refs, or the hook can't tell
  // whether the pointer is on one of them.
  const { getReferenceProps, getFloatingProps } = useInteractions([
    useHover(context, { handleClose: closeOutsidePolygon }),
  ]);

  return (
    <MenuAnchor>
      <div {...getReferenceProps()} ref={refs.setReference}>
        {renderAnchor()}
      </div>
      <Portal>
        {isOpen && (
          <div {...getFloatingProps()} ref={refs.setFloating} style={{ position: strategy, top: y, left: x }}>
            <MenuPanel open {...look}>
              {children}
            </MenuPanel>
          </div>
        )}
      </Portal>
    </MenuAnchor>
  );
}
