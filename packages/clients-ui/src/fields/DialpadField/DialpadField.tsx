import './DialpadField.css';

import { noop, resolveGetBemMods } from '@pelora/utils';
import { type KeyboardEvent, type ReactNode, type Ref, useEffect, useImperativeHandle, useRef } from 'react';

import { createBlock } from '../../className';
import { keepWriting } from '../../clicks';
import { useFormatMessage } from '../../translations/TranslationsContext';
import { resolvePaste } from '../pasting';
import { useComposedText } from '../useComposedText';

export type DialpadFieldProps = {
  value?: string;
  placeholder?: string;
  /** What screen readers call it, where that isn't the placeholder. */
  label?: string;
  /** What would follow the value, drawn right behind it. */
  hint?: string;
  helperText?: ReactNode;
  /** Stands at the end. */
  icon?: ReactNode;
  iconTabindex?: number;
  disabled?: boolean;
  readOnly?: boolean;
  isInitialFocus?: boolean;
  /** Receives the input element. */
  forwardedRef?: Ref<HTMLInputElement>;
  onChange?: (text: string) => void;
  onFocus?: () => void;
  onBlur?: () => void;
  onClickHint?: () => void;
  /** Turns pasted text into what is inserted. */
  onPaste?: (text: string) => string;
  /** Take the place of what the key does, unless it is pressed together with another. */
  onTab?: () => void;
  onArrowRight?: () => void;
  onEnd?: () => void;
};

const block = createBlock('dialpad-field');
const getModifiers = resolveGetBemMods<DialpadFieldProps & { showIcon: boolean }>({
  settings: ['disabled', 'showIcon'],
});

const hasModifierKey = ({ shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  shiftKey || ctrlKey || altKey || metaKey;

/** For a number, an address or a link to call. It shows `value`; the owner changes that as `onChange` asks. */
export function DialpadField({
  value = '',
  placeholder = '',
  label = placeholder,
  hint = '',
  helperText = '',
  icon,
  iconTabindex,
  disabled = false,
  readOnly,
  isInitialFocus = false,
  forwardedRef,
  onChange,
  onFocus = noop,
  onBlur = noop,
  onClickHint = noop,
  onPaste,
  onTab,
  onArrowRight,
  onEnd,
}: DialpadFieldProps) {
  const formatMessage = useFormatMessage();
  const text = useComposedText(value, onChange);
  const inputRef = useRef<HTMLInputElement>(null);
  useImperativeHandle(forwardedRef, () => inputRef.current!, []);
  useEffect(() => {
    const input = inputRef.current;
    if (!isInitialFocus || !input) return undefined;
    input.focus({ preventScroll: true });
    // So that typing replaces it. What is selected within a click becomes what the middle button pastes on Linux, so this
    // comes a moment later, or with a key that has been pressed while the field was being drawn.
    const selecting = new AbortController();
    const select = () => {
      if (!selecting.signal.aborted) input.setSelectionRange(0, input.value.length);
      selecting.abort();
    };
    input.addEventListener('keydown', select, selecting);
    setTimeout(select);
    return () => selecting.abort();
  }, [isInitialFocus]);

  const keyActions = new Map([
    ['Tab', onTab],
    ['ArrowRight', onArrowRight],
    ['End', onEnd],
  ]);
  const onKeyDown = (event: KeyboardEvent) => {
    const act = keyActions.get(event.key);
    // Shift+Tab must still lead out of the field, and Shift+End select.
    if (!act || hasModifierKey(event)) return;
    event.preventDefault();
    act();
  };

  const isEmpty = value === '';
  return (
    <>
      <div className={block(getModifiers({ disabled, showIcon: !isEmpty }))}>
        <input
          ref={inputRef}
          className={block.element('input')}
          autoComplete="off"
          aria-label={label || formatMessage({ id: 'number' })}
          disabled={disabled}
          readOnly={readOnly}
          placeholder={placeholder}
          {...text}
          onKeyDown={onKeyDown}
          onPaste={onPaste && resolvePaste(onPaste)}
          onFocus={() => onFocus()}
          onBlur={() => onBlur()}
        />
        {hint && !(placeholder && isEmpty) && (
          <div className={block.element('hint-wrapper')}>
            <span className={block.element('hint-stub')}>{text.value}</span>
            <span
              className={block.element('hint')}
              role="button"
              tabIndex={-1}
              aria-disabled={disabled}
              onMouseDown={keepWriting}
              onClick={disabled ? undefined : () => onClickHint()}
            >
              {hint}
            </span>
          </div>
        )}
        {icon && (
          <div className={block.element('icon')} tabIndex={iconTabindex} onMouseDown={keepWriting}>
            {icon}
          </div>
        )}
      </div>
      {helperText && (
        <div className={block.element('helper-line')}>
          <DialpadFieldHelperText>{helperText}</DialpadFieldHelperText>
        </div>
      )}
    </>
  );
}

export function DialpadFieldHelperText({ children }: { children?: ReactNode }) {
  return <div className={block.element('helper-text')}>{children}</div>;
}
