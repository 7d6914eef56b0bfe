import { noop } from '@pelora/utils';
import type {
  ChangeEvent,
  ChangeEventHandler,
  FocusEventHandler,
  KeyboardEvent,
  KeyboardEventHandler,
  MouseEventHandler,
  Ref,
} from 'react';

import { Field, type FieldProps } from '../../fields/Field/Field';
import { useNumberSelection } from './useNumberSelection';

export type PickerInputProps = Pick<
  FieldProps,
  | 'icon'
  | 'label'
  | 'trailing'
  | 'disabled'
  | 'readOnly'
  | 'invalid'
  | 'helperText'
  | 'persistentHelperText'
  | 'showErrorsOnlyAfterBlur'
> & {
  value?: string;
  /** Shows the value as it stands. Otherwise it is read as a date, and shown in the language of `locale`. */
  isDisableFormat?: boolean;
  locale?: string;
  refInput?: Ref<HTMLInputElement>;
  inputClassName?: string;
  /** Also for a click on the icon. */
  onClick?: MouseEventHandler;
  onChange?: ChangeEventHandler<HTMLInputElement>;
  onFocus?: FocusEventHandler;
  onBlur?: FocusEventHandler<HTMLInputElement>;
  onKeyDown?: KeyboardEventHandler;
};

const PICKER_DISPLAY_FORMAT: Intl.DateTimeFormatOptions = { year: 'numeric', month: 'long', day: 'numeric' };

function formatDateText(text: string, locale: string): string {
  const date = new Date(text);
  return Number.isNaN(date.getTime()) ? text : date.toLocaleDateString(locale || undefined, PICKER_DISPLAY_FORMAT);
}

/**
 * Moves the focus from the input into the list of times, if it is open. The picker itself would step through the times
 * instead, also through those that can't be chosen.
 */
function enterTimeList(event: KeyboardEvent): boolean {
  const keys = ['ArrowDown', 'ArrowUp'];
  if ((event.target as HTMLInputElement).readOnly) keys.push('Enter');
  const time = document.querySelector<HTMLElement>('.react-datepicker__time-list-item[tabindex="0"]');
  if (!time || !keys.includes(event.key)) return false;
  event.preventDefault();
  time.focus();
  return true;
}

/** The input of every picker, in the place of the picker's own. */
export function PickerInput({
  value = '',
  isDisableFormat = false,
  locale = '',
  refInput,
  inputClassName = '',
  onClick,
  onChange = noop,
  onFocus,
  onBlur,
  onKeyDown,
  ...field
}: PickerInputProps) {
  const numberSelection = useNumberSelection();
  return (
    <div onClick={onClick}>
      <Field
        {...field}
        showIcon
        value={value}
        renderInput={(attributes) => (
          <input
            {...attributes}
            {...numberSelection}
            ref={refInput}
            className={`${attributes.className} ${inputClassName}`.trim()}
            value={isDisableFormat ? attributes.value : formatDateText(value, locale)}
            onChange={(event) => {
              onChange(event);
              attributes.onChange?.(event);
            }}
            onCompositionEnd={(event) => {
              onChange(event as unknown as ChangeEvent<HTMLInputElement>);
              attributes.onCompositionEnd?.(event);
            }}
            onFocus={(event) => {
              attributes.onFocus?.(event);
              onFocus?.(event);
            }}
            onBlur={(event) => {
              attributes.onBlur?.(event);
              onBlur?.(event);
            }}
            onKeyDown={(event) => {
              if (!enterTimeList(event)) onKeyDown?.(event);
            }}
          />
        )}
      />
    </div>
  );
}
