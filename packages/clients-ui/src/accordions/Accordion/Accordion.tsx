import './Accordion.css';

import { noop, resolveGetBemMods } from '@pelora/utils';
import { type MouseEvent, type MouseEventHandler, type ReactNode, useId } from 'react';

import { createBlock } from '../../className';
import { isClickInside } from '../../clicks';
import { ToggleSwitch } from '../../controls/ToggleSwitch/ToggleSwitch';
import { Icon } from '../../icons/Icon/Icon';

export type AccordionProps = {
  /** Asks for the open state. The owner keeps it, and changes it in `onClick` or `onChange`. */
  active?: boolean;
  /** Without it there is no header. */
  label?: ReactNode;
  children?: ReactNode;
  /** When present, the header is a switch. */
  toggleContent?: unknown;
  /** Stands at the end of the header. Its clicks don't open or close. */
  meta?: ReactNode;
  /** Keeps the place of `meta` while there is none. */
  isStaticMeta?: boolean;
  withList?: boolean;
  disabled?: boolean;
  collapseOnDisabled?: boolean;
  /** Whether the user may open and close it. */
  hasOpened?: boolean;
  /** Shows the content while closed, too. */
  expanded?: boolean;
  testid?: string;
  onClick?: MouseEventHandler<HTMLElement>;
  onChange?: (checked: boolean) => void;
};

type ModifierProps = {
  open: boolean;
  disabled: boolean;
  hasOpened: boolean;
  withList?: boolean;
  withTopContent: boolean;
  isMetaVisible: boolean;
};

const block = createBlock('accordion');
const getModifiers = resolveGetBemMods<ModifierProps>({
  settings: ['open', 'disabled', 'hasOpened', 'withList', 'withTopContent', 'isMetaVisible'],
});

/** A click on the label of a switch comes twice, the second time from its input. Only that one is the header's, too. */
const dropLabelClick = (event: MouseEvent) => {
  if (!(event.target instanceof HTMLInputElement)) event.stopPropagation();
};

/** A popover of `meta` lies elsewhere, and its links and boxes work. */
const keepMetaClick = (event: MouseEvent) => {
  event.stopPropagation();
  if (isClickInside(event)) event.preventDefault();
};

export function Accordion({
  active,
  label,
  children,
  toggleContent,
  meta,
  isStaticMeta = false,
  withList,
  disabled = false,
  collapseOnDisabled = true,
  hasOpened = true,
  expanded = false,
  testid,
  onClick,
  onChange = noop,
}: AccordionProps) {
  const labelId = useId();
  const open = active === true && !(disabled && collapseOnDisabled);
  const withTopContent = Boolean(label);
  const isMetaVisible = isStaticMeta || (meta != null && typeof meta !== 'boolean');
  return (
    <div
      className={block(getModifiers({ open, disabled, hasOpened, withList, withTopContent, isMetaVisible }))}
      data-testid={testid}
    >
      {withTopContent && (
        <div className={block.element('top')} onClick={disabled || !hasOpened ? undefined : onClick}>
          {toggleContent ? (
            <div className={block.element('toggle')} onClick={dropLabelClick}>
              <ToggleSwitch checked={open} disabled={disabled} label={label} onChange={onChange} />
            </div>
          ) : (
            <>
              <div className={block.element('label')} id={labelId}>
                {label}
              </div>
              {/* The keyboard's way in: its click is the header's, too. */}
              {hasOpened && (
                <button
                  type="button"
                  className={block.element('icon-expand')}
                  disabled={disabled}
                  aria-expanded={open}
                  aria-labelledby={labelId}
                >
                  <Icon icon={open ? 'expand_less' : 'expand_more'} />
                </button>
              )}
            </>
          )}
          {isMetaVisible && (
            <div className={block.element('meta')} onClick={keepMetaClick}>
              {meta}
            </div>
          )}
        </div>
      )}
      {(open || expanded) && <div className={block.element('content')}>{children}</div>}
    </div>
  );
}
