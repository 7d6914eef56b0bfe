/*
 * Builds a large dial pad from parts that the owner puts together as children: a field, a grid of
 * keys and a footer. None of these components keeps the number in state. A key press starts its
 * tone and then hands the key's value to `onClick`; the owner appends it and passes the new value
 * to the field. Keys and footer buttons share one button component.
 */
import './ExtendedDialPad.css';

import { resolvePlayTone } from '@pelora/audio-utils';
import { noop } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { type ClickHandler, keepWriting, resolveOwnClick } from '../../clicks';
import { DialpadField, type DialpadFieldProps } from '../../fields/DialpadField/DialpadField';
import type { DialPadKeyProps, DialPadProps } from '../DialPad/DialPad';
import { useKeyTone } from '../DialPad/useKeyTone';

export type ExtendedDialPadKeysProps = Pick<DialPadProps, 'buttons' | 'disabled' | 'muted' | 'onClick'>;
export type ExtendedDialPadItemProps = DialPadKeyProps;
export type ExtendedDialPadButtonProps = { children?: ReactNode; disabled?: boolean; onClick?: ClickHandler };

const block = createBlock('extended-dial-pad');

/** A dial pad that fills its place: a field, large keys, and a footer for what is done with the number. */
export function ExtendedDialPad({ children }: { children?: ReactNode }) {
  return <div className={block()}>{children}</div>;
}

/**
 * `iconTabindex` stands after the spread, so one given by the owner has no effect here.
 */
export function ExtendedDialPadValue(props: DialpadFieldProps) {
  return (
    <div className={block.element('value')}>
      <DialpadField {...props} iconTabindex={1} />
    </div>
  );
}

/**
 * Each string in `buttons` is the key's label, its value and its React key at once, so the list
 * must not hold duplicates. When muted, the keys get `noop` to play, and the press still reaches
 * `onClick`.
 */
export function ExtendedDialPadKeys({ buttons, disabled = false, muted = false, onClick }: ExtendedDialPadKeysProps) {
  return (
    <div className={block.element('pad')} onMouseDown={keepWriting}>
      {buttons.map((key) => (
        <ExtendedDialPadItem
          key={key}
          value={key}
          disabled={disabled}
          playFunction={muted ? noop : resolvePlayTone(key)}
          onClick={onClick}
        >
          {key}
        </ExtendedDialPadItem>
      ))}
    </div>
  );
}

export function ExtendedDialPadItem({
  children,
  value,
  disabled,
  playFunction,
  onClick = noop,
}: ExtendedDialPadItemProps) {
  // The tone is kept per key: a second press of "5" cuts the first tone of "5", but a press of "6"
  // does not stop it from here.
  const playTone = useKeyTone(playFunction);
  return (
    <div className={block.element('item')}>
      <ExtendedDialPadButton
        disabled={disabled}
        onClick={() => {
          // The tone starts before the owner hears of the press. If the owner then removes this
          // key, the tone is already held by the hook, whose cleanup stops it.
          playTone();
          onClick(value);
        }}
      >
        {children}
      </ExtendedDialPadButton>
    </div>
  );
}

/** A key. One that shows only an icon gives that a title. */
export function ExtendedDialPadButton({ children, disabled = false, onClick }: ExtendedDialPadButtonProps) {
  return (
    <button type="button" className={block.element('button')} disabled={disabled} onClick={resolveOwnClick(onClick)}>
      {children}
    </button>
  );
}

/** Three places: beside, under and beside the keys. */
export function ExtendedDialPadFooter({ children }: { children?: ReactNode }) {
  return (
    <div className={block.element('footer')} onMouseDown={keepWriting}>
      {children}
    </div>
  );
}
