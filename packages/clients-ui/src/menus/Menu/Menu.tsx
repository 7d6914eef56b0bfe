import { useClick, useDismiss, useInteractions } from '@floating-ui/react';
import { type ComponentType, Fragment, type ReactNode } from 'react';

import { KeyboardFocus, useOpenedByKeyboard } from '../KeyboardFocus';
import { resolveMenuKeys } from '../menuKeys';
import { MenuAnchor, MenuPanel, type MenuPanelProps } from '../MenuPanel/MenuPanel';
import { Portal } from '../Portal/Portal';
import { useMenu, type UseMenuOptions } from '../useMenu';
import { useWithheldEnter } from '../useWithheldEnter';

/** What a menu tells its anchor. */
export type MenuAnchorState = {
  isActive: boolean;
  /** For an anchor that leaves keys and touch to the menu. A mouse click still has to call `toggle`. */
  referenceProps: Record<string, unknown>;
  open(): void;
  close(): void;
  toggle(): void;
};

export type MenuOptions = UseMenuOptions &
  Pick<MenuPanelProps, 'children' | 'position' | 'theme' | 'zoom' | 'inModal' | 'dataId'> & {
    renderAnchor: (state: MenuAnchorState) => ReactNode;
    /** Of the panel, which is in the page only while the menu is open. */
    testid?: string;
    /** When false, neither Escape nor a press outside closes the menu. */
    canClose?: boolean;
    /** Wraps the panel; where it draws nothing, there is no menu. */
    AllowRenderMenu?: ComponentType<{ children?: ReactNode }>;
  };

/** Escape closes the menu before a dialog around hears of it. A press whose handler stops it doesn't close the menu. */
const captured = { escapeKey: true, outsidePress: false };

/** A panel that opens at its anchor, above everything else. */
export function Menu({
  renderAnchor,
  children,
  position,
  theme,
  zoom,
  inModal,
  dataId,
  testid,
  canClose = true,
  AllowRenderMenu = Fragment,
  ...menuOptions
}: MenuOptions) {
  const { isOpenToggle, open, close, toggle, x, y, refs, strategy, context } = useMenu(menuOptions);
  const { getReferenceProps, getFloatingProps } = useInteractions([
    useClick(context, { ignoreMouse: true, enabled: canClose }),
    useDismiss(context, { capture: captured, enabled: canClose }),
  ]);
  const { isOpenedByKeyboard, onClickCapture } = useOpenedByKeyboard(isOpenToggle);
  useWithheldEnter(context);

  return (
    <MenuAnchor onKeyDown={resolveMenuKeys(context)}>
      <div ref={refs.setReference} onClickCapture={onClickCapture}>
        {renderAnchor({ isActive: isOpenToggle, referenceProps: getReferenceProps(), open, close, toggle })}
      </div>
      <AllowRenderMenu>
        <Portal>
          {isOpenToggle && (
            <KeyboardFocus context={context} isOpenedByKeyboard={isOpenedByKeyboard} canClose={canClose}>
              <div
                {...getFloatingProps()}
                ref={refs.setFloating}
                data-testid={testid}
                style={{ position: strategy, top: y, left: x }}
              >
                <MenuPanel
                  open
                  fullwidth={menuOptions.widthParent}
                  inModal={inModal}
                  position={position}
                  theme={theme}
                  zoom={zoom}
                  dataId={dataId}
                >
                  {children}
                </MenuPanel>
              </div>
            </KeyboardFocus>
          )}
        </Portal>
      </AllowRenderMenu>
    </MenuAnchor>
  );
}
