/*
 * Shows the extended dial pad at work, once enabled and once disabled. `Example` holds the number
 * in one state, and the field, the keys, the clear button and the delete button all write to it.
 * Each change renders the parts again with the new value.
 */
import { useState } from 'react';

import { Fab } from '../../buttons/Fab/Fab';
import { IconButton } from '../../buttons/IconButton/IconButton';
import { Icon } from '../../icons/Icon/Icon';
import {
  ExtendedDialPad,
  ExtendedDialPadButton,
  ExtendedDialPadFooter,
  ExtendedDialPadKeys,
  ExtendedDialPadValue,
} from './ExtendedDialPad';

const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '*', '0', '#'];

/**
 * The hint "24" appears only while the value is exactly "10", and a click on it sets the whole
 * number, "1024". Pressing 5 turns "10" into "105", which removes the hint; deleting the last
 * digit brings it back. Deleting from an empty value leaves it empty, since `slice(0, -1)` of an
 * empty string is empty.
 */
function Example({ disabled }: { disabled?: boolean }) {
  const [value, setValue] = useState('10');
  return (
    <div style={{ width: 280 }}>
      <ExtendedDialPad>
        <ExtendedDialPadValue
          placeholder="Number"
          value={value}
          disabled={disabled}
          hint={value === '10' ? '24' : ''}
          icon={
            <IconButton
              icon="clear"
              size="medium-small"
              title="Clear"
              disabled={disabled}
              onClick={() => setValue('')}
            />
          }
          onChange={setValue}
          onClickHint={() => setValue('1024')}
        />
        <ExtendedDialPadKeys muted buttons={KEYS} disabled={disabled} onClick={(key) => setValue(value + key)} />
        <ExtendedDialPadFooter>
          <div />
          <Fab flat color="primary" icon="call" shape="rounded-square" title="Call" disabled={disabled} />
          <ExtendedDialPadButton disabled={disabled} onClick={() => setValue(value.slice(0, -1))}>
            <Icon icon="backspace" title="Delete the last digit" />
          </ExtendedDialPadButton>
        </ExtendedDialPadFooter>
      </ExtendedDialPad>
    </div>
  );
}

export const States = () => (
  <>
    <Example />
    <Example disabled />
  </>
);
