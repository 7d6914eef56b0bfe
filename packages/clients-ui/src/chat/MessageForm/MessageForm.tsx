import './MessageForm.css';

import { type Locale, translationsActions } from '@pelora/translations';
import { preventDefault } from '@pelora/utils';
import { type KeyboardEvent, type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';

import { Fab } from '../../buttons/Fab/Fab';
import { createBlock } from '../../className';
import { useLocale } from '../../translations';

export type MessageFormProps = {
  value?: string;
  placeholder?: string;
  maxInputLength?: number;
  disabled?: boolean;
  /** Further buttons, before the one that sends. */
  children?: ReactNode;
  /** Receives the input element. */
  forwardedRef?: Ref<HTMLTextAreaElement>;
  onChange?: (text: string) => void;
  onSend?: () => void;
  onBlur?: () => void;
};

const block = createBlock('messenger');

/** Where a message is written. Enter sends it, Shift+Enter begins a new line. */
export function MessageForm({
  value = '',
  placeholder,
  maxInputLength,
  disabled = false,
  children,
  forwardedRef,
  onChange,
  onSend,
  onBlur,
}: MessageFormProps) {
  const inputRef = useRef<HTMLTextAreaElement>(null);
  useImperativeHandle(forwardedRef, () => inputRef.current!, []);
  // No text of the components' own channel says it.
  const sendTitle = translationsActions[useLocale() as Locale].send;

  const send = () => {
    onSend?.();
    inputRef.current?.focus();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.shiftKey) return;
    preventDefault(event);
    // One that is held may have chosen an emoji, which has led here.
    if (!event.repeat) send();
  };

  return (
    <div className={block.element('actions')}>
      <div className={block.element(['actions', 'message'])}>
        <textarea
          ref={inputRef}
          className={block.element('input')}
          rows={1}
          autoComplete="off"
          value={value}
          placeholder={placeholder}
          maxLength={maxInputLength}
          disabled={disabled}
          onChange={(event) => onChange?.(event.target.value)}
          onKeyDown={onKeyDown}
          onBlur={onBlur}
        />
      </div>
      <div className={block.element(['actions', 'block'])}>
        {children}
        <Fab flat mini color="primary" icon="send" title={sendTitle} disabled={disabled} onClick={send} />
      </div>
    </div>
  );
}
