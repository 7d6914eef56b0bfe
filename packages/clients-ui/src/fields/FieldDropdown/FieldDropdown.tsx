/*
 * Joins a text field to a menu of choices that is drawn in a portal. The owner keeps the text:
 * both typing and choosing end in `onChange`, while `useMenu` keeps whether the menu is open and
 * where it lies. Focus, a click, typing and the arrow keys open it; a choice, Escape, a press
 * outside or moving the focus elsewhere closes it. Since focusing the input opens the menu,
 * whatever closes it and returns the focus must focus first and close last.
 */
import './FieldDropdown.css';

import { useDismiss, useInteractions } from '@floating-ui/react';
import { noop } from '@pelora/utils';
import { type FocusEvent, type KeyboardEvent, type ReactNode, useId } from 'react';

import { createBlock } from '../../className';
import { isUsable, listControls } from '../../helpers/controls';
import { moveFocusByKey } from '../../menus/menuKeys';
import { MenuPanel } from '../../menus/MenuPanel/MenuPanel';
import { Portal } from '../../menus/Portal/Portal';
import { useMenu, type UseMenuOptions } from '../../menus/useMenu';
import { Field, type FieldProps } from '../Field/Field';
import { FieldInput, type FieldInputAttributes } from '../Field/FieldInput';

export type FieldDropdownMenuState = {
  isOpen: boolean;
  open(): void;
  close(): void;
  /** For a choice: it becomes the text of the field. */
  selectAndClose(value: string): void;
};

export type FieldDropdownProps = Pick<
  FieldProps,
  | 'label'
  | 'placeholder'
  | 'helperText'
  | 'value'
  | 'disabled'
  | 'invalid'
  | 'outlined'
  | 'fullwidth'
  | 'required'
  | 'withoutLine'
  | 'showErrorsOnlyAfterBlur'
  | 'persistentHelperText'
  | 'validationMsgHelperText'
  | 'maxLength'
  | 'type'
  | 'onBlur'
  | 'onFocus'
> &
  Pick<UseMenuOptions, 'placement' | 'offsetAlong' | 'parentOpen' | 'setParentOpen' | 'onChangeVisible'> & {
    /** Draws the choices, usually each a `Button`. */
    children: (menu: FieldDropdownMenuState) => ReactNode;
    /** For a field that stands in a dialog. */
    inModal?: boolean;
    /**
     * Called with the whole text, whether it was typed or chosen.
     */
    onChange?: (value: string) => void;
  };

const block = createBlock('field-dropdown');

/** A text field that offers choices in a menu under it. */
export function FieldDropdown({
  children,
  inModal,
  placement = 'bottom-start',
  offsetAlong = 4,
  parentOpen,
  setParentOpen,
  onChangeVisible,
  onChange = noop,
  onFocus = noop,
  ...field
}: FieldDropdownProps) {
  const menu = { parentOpen, setParentOpen, onChangeVisible, placement, offsetAlong, widthParent: true };
  const { isOpenToggle: isOpen, open, close, x, y, refs, strategy, context } = useMenu(menu);
  // Closes the menu on a press outside both the field and the menu, which `closeWhenLeft` misses
  // when nothing there takes the focus.
  const { getFloatingProps } = useInteractions([useDismiss(context)]);
  const menuId = useId();

  // The reference is the `div` around the field and not the input, so the input is looked up
  // inside it at each call.
  const getInput = () => refs.domReference.current?.querySelector('input');
  // Focusing the field opens the menu, so the field gets the focus back before the menu closes.
  const selectAndClose = (value: string) => {
    getInput()?.focus();
    // Goes straight to the owner. The handler that `Field` gets below would also call `open`.
    onChange(value);
    close();
  };

  /** The menu is far from the field in the tab order: the arrow keys lead there and back. */
  const onKeyDown = (event: KeyboardEvent) => {
    const input = getInput();
    if (event.key === 'Escape' && isOpen) {
      // The dialog around stays.
      event.stopPropagation();
      // Coming from a choice, this focus calls `open`, so `close` has to follow it.
      input?.focus();
      close();
    }
    // End pressed on a choice goes on to `moveFocusByKey`, while End pressed in the input returns
    // below and keeps its usual effect.
    const isArrow = event.key === 'ArrowDown' || event.key === 'ArrowUp';
    // Home and End move the cursor in the text.
    if (!input || (event.target === input && !isArrow)) return;
    if (isArrow) open();
    // The input is the first stop, so Home on a choice leads back to it. The choices are read anew
    // at each key, as `children` may draw others for another text.
    moveFocusByKey(event, [input, ...listControls(refs.floating.current).filter(isUsable)]);
  };
  // The field and the menu are siblings, so neither hears the other's blur and both get this
  // handler.
  const closeWhenLeft = ({ relatedTarget }: FocusEvent) => {
    const places = [refs.domReference.current, refs.floating.current];
    // Moving between the field and its menu keeps it open. Without a `relatedTarget` no other
    // element took the focus, as when the window loses it, and the menu stays too.
    if (relatedTarget && !places.some((place) => place?.contains(relatedTarget))) close();
  };

  const renderInput = (attributes: FieldInputAttributes) => (
    <FieldInput
      {...attributes}
      role="combobox"
      aria-haspopup="dialog"
      aria-expanded={isOpen}
      aria-controls={isOpen ? menuId : undefined}
    />
  );
  return (
    <>
      <div
        ref={refs.setReference}
        onClick={field.disabled ? undefined : open}
        onKeyDown={onKeyDown}
        onBlur={closeWhenLeft}
      >
        <Field
          {...field}
          renderInput={renderInput}
          onChange={(text) => {
            // The owner hears of the text before the menu opens, here as in a choice.
            onChange(text);
            open();
          }}
          onFocus={() => {
            onFocus();
            open();
          }}
        />
      </div>
      {isOpen && (
        <Portal>
          <div
            {...getFloatingProps({ onKeyDown, onBlur: closeWhenLeft })}
            ref={refs.setFloating}
            className={block.element('floating', { 'in-modal': inModal === true })}
            style={{ position: strategy, top: y, left: x }}
            id={menuId}
            role="dialog"
            aria-label={field.label ?? field.placeholder}
          >
            <MenuPanel open fullwidth position="static">
              <div className={block.element('menu')}>{children({ isOpen, open, close, selectAndClose })}</div>
            </MenuPanel>
          </div>
        </Portal>
      )}
    </>
  );
}
