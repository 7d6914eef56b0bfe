/*
 * Shows a dial pad's number in a `Field` whose trailing icon is a clear button. The value belongs
 * to the owner: typing goes out through `onChange`, a press of the button through `onReset`, and
 * the field shows whatever `value` comes back.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { Field, type FieldProps } from '../../fields/Field/Field';
import { FieldInput, type FieldInputAttributes } from '../../fields/Field/FieldInput';
import { useFormatMessage } from '../../translations/TranslationsContext';

export type DialPadValueProps = Pick<FieldProps, 'value' | 'readOnly' | 'disabled' | 'onChange'> & {
  /** What the clear button is called. */
  resetActionText?: string;
  /**
   * Called without arguments. The button empties nothing by itself, so the owner has to set
   * `value` to an empty string here.
   */
  onReset?: () => void;
};

const block = createBlock('dial-pad');

/** What was typed on a dial pad, with a button to clear it. */
export function DialPadValue({ value = '', disabled, resetActionText, onReset, ...field }: DialPadValueProps) {
  const formatMessage = useFormatMessage();
  const renderInput = (attributes: FieldInputAttributes) => (
    <FieldInput {...attributes} aria-label={formatMessage({ id: 'number' })} />
  );
  // `showIcon` follows the value: "12" shows the clear button, an empty or missing value hides it.
  return (
    <div className={block.element('value')}>
      <Field
        {...field}
        value={value}
        disabled={disabled}
        trailing
        showIcon={value !== ''}
        iconTabindex={1}
        icon={
          <IconButton
            icon="clear"
            size="medium-small"
            title={resetActionText}
            disabled={disabled}
            onClick={() => onReset?.()}
          />
        }
        renderInput={renderInput}
      />
    </div>
  );
}
