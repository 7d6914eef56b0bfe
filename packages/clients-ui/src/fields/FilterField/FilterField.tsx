/*
 * Fits the base field out for searching, with an icon on the left and a clear button on the right
 * that shows only while there is text. It keeps no text of its own: clearing just calls a handler,
 * and the field empties when the owner passes an empty `value`.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { Icon } from '../../icons/Icon/Icon';
import { useLabels } from '../../translations/labels';
import { FilterFieldBase, type FilterFieldBaseProps } from './FilterFieldBase';

export type FilterFieldProps = Omit<
  FilterFieldBaseProps,
  'leftSlot' | 'rightSlot' | 'showRightSlot' | 'iconRightTabindex'
> & {
  /**
   * Goes to the box around the clear button, not to the button.
   */
  iconClearTabindex?: number;
  /** Otherwise the clear button asks for the empty text by `onChange`. */
  onClickClear?: () => void;
};

/** Searches the list below it. */
export function FilterField({ value = '', iconClearTabindex, onClickClear, onChange, ...field }: FilterFieldProps) {
  const labels = useLabels();
  return (
    <FilterFieldBase
      {...field}
      value={value}
      leftSlot={<Icon icon="search" size="lessened" />}
      rightSlot={
        <IconButton
          icon="clear"
          size="medium-small"
          title={labels.clear}
          disabled={field.disabled}
          onClick={() => (onClickClear ? onClickClear() : onChange?.(''))}
        />
      }
      showRightSlot={value !== ''}
      iconRightTabindex={iconClearTabindex}
      onChange={onChange}
    />
  );
}
