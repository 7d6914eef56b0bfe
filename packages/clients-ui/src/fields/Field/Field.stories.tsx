/*
 * Shows the looks of the text field, grouped by kind: filled, outlined, plain, invalid, and with
 * something at the end. Each sample keeps its own text, so it can be typed in.
 */
import { useState } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { Icon } from '../../icons/Icon/Icon';
import { Field, type FieldProps } from './Field';

/**
 * `value` only seeds the state, and is taken out of the props that are passed on.
 */
function Example({ value = '', ...props }: FieldProps) {
  const [text, setText] = useState(value);
  return (
    <div style={{ width: 260 }}>
      <Field {...props} value={text} onChange={setText} />
    </div>
  );
}

export const Filled = () => (
  <>
    <Example label="Display name" />
    <Example label="Display name" value="Ann Lee" />
    <Example label="Display name" value="Ann Lee" disabled />
    <Example placeholder="Search" leftIcon={<Icon icon="search" size="lessened" />} />
  </>
);

export const Outlined = () => (
  <>
    <Example outlined label="Subject" />
    <Example outlined label="Subject" value="Weekly meeting" />
    <Example outlined placeholder="Link" />
  </>
);

/**
 * The last sample keeps the default `filled`; the first two switch it off.
 */
export const Plain = () => (
  <>
    <Example filled={false} label="PIN" />
    <Example filled={false} withoutLine placeholder="Find a function…" />
    <Example rounded background="gray" placeholder="Search" />
  </>
);

/**
 * The errors show at once, as nothing here asks to wait for a blur. The filled samples give up
 * their label for the helper text, while the outlined ones keep both.
 */
export const Invalid = () => (
  <>
    <Example label="Server address" invalid helperText="Enter an address" />
    <Example
      label="Server address"
      value="conf.example"
      invalid
      helperText="This server does not answer. Check the address, or ask your administrator."
    />
    <Example outlined label="Server address" value="conf.example" invalid helperText="This server does not answer" />
    <Example outlined label="Server address" invalid helperText="Enter an address" />
  </>
);

/**
 * `button` is drawn whenever it is given, but `icon` needs `showIcon` as well.
 */
export const WithButton = () => (
  <>
    <Example
      label="Link"
      value="https://conf.example/c/12345"
      readOnly
      button={<IconButton icon="content_copy" size="medium-small" title="Copy" />}
    />
    <Example
      label="Password"
      type="password"
      value="secret"
      showIcon
      trailing
      icon={<Icon icon="visibility" size="lessened" />}
    />
  </>
);
