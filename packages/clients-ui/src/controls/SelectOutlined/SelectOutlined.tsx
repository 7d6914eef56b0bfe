/*
 * Frames a native select with an arrow icon, using the same value handling as `Select` through
 * `NativeSelect`. It keeps no state: the owner passes the value and gets each choice as a string.
 */
import './SelectOutlined.css';

import { resolveGetBemMods } from '@pelora/utils';

import { createBlock } from '../../className';
import { Icon } from '../../icons/Icon/Icon';
import { NativeSelect } from '../Select/NativeSelect';
import type { SelectProps } from '../Select/Select';

export type SelectOutlinedProps = Pick<SelectProps, 'title' | 'value' | 'disabled' | 'onChange' | 'children'>;

const block = createBlock('select-outlined');
const getModifiers = resolveGetBemMods<SelectOutlinedProps>({ settings: ['disabled'] });

/** A small select in a frame, without a label. */
export function SelectOutlined({ title, value, disabled = false, onChange, children }: SelectOutlinedProps) {
  // There is no visible label, so `title` serves twice: as the tooltip of the frame and as the
  // accessible name of the control.
  return (
    <div className={block(getModifiers({ disabled }))} title={title}>
      <NativeSelect
        className={block.element('native-control')}
        value={value}
        disabled={disabled}
        aria-label={title}
        onChange={onChange}
      >
        {children}
      </NativeSelect>
      <div className={block.element('dropdown-icon')}>
        <Icon icon="expand_more" size="lessened" />
      </div>
    </div>
  );
}
