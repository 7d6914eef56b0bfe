import './DialPad.css';

import { resolvePlayTone } from '@pelora/audio-utils';
import { noop } from '@pelora/utils';
import type { ReactNode } from 'react';

import { Fab } from '../../buttons/Fab/Fab';
import { createBlock } from '../../className';
import { type StartTone, useKeyTone } from './useKeyTone';

export type DialPadProps = {
  /** The keys in their order, each the text that it shows and reports. Those with a tone are 0 to 9, "*", "#", "." and "@". */
  buttons: readonly string[];
  /** Stands above the keys. */
  children?: ReactNode;
  /** Of the tones, 0 to 1. */
  volume?: number;
  disabled?: boolean;
  muted?: boolean;
  onClick?: (key: string) => void;
};

export type DialPadKeyProps = {
  children?: ReactNode;
  value: string;
  disabled?: boolean;
  playFunction: StartTone;
  onClick?: (value: string) => void;
};

const block = createBlock('dial-pad');

/** Round keys that sound as on a telephone. */
export function DialPad({ buttons, children, volume, disabled = false, muted = false, onClick }: DialPadProps) {
  return (
    <div className={block()}>
      {children}
      <div className={block.element('pad')}>
        {buttons.map((key) => (
          <DialPadKey
            key={key}
            value={key}
            disabled={disabled}
            playFunction={muted ? noop : resolvePlayTone(key, volume)}
            onClick={onClick}
          >
            {key}
          </DialPadKey>
        ))}
      </div>
    </div>
  );
}

export function DialPadKey({ children, value, disabled, playFunction, onClick = noop }: DialPadKeyProps) {
  const playTone = useKeyTone(playFunction);
  return (
    <div className={block.element('item')}>
      <Fab
        color="hint"
        label={children}
        disabled={disabled}
        onClick={() => {
          playTone();
          onClick(value);
        }}
      />
    </div>
  );
}
