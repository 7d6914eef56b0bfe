/*
 * Shows the plain, the outlined and the device select. `Example` keeps the chosen value in state
 * and serves both looks, as the component to render comes in as `Kind`.
 */
import { type ReactNode, useState } from 'react';

import { SelectOutlined } from '../SelectOutlined/SelectOutlined';
import { DeviceSelect } from './DeviceSelect';
import { Select, type SelectProps } from './Select';
import { SelectOption } from './SelectOption';

const options: ReactNode = ['English', 'Deutsch', 'Français'].map((language) => (
  <SelectOption key={language} value={language}>
    {language}
  </SelectOption>
));

function Example({ Kind = Select, ...props }: SelectProps & { Kind?: typeof Select | typeof SelectOutlined }) {
  // `??` replaces only a missing value. An empty string stays, matches none of the three
  // languages, and so shows the select with nothing chosen.
  const [value, setValue] = useState(props.value ?? 'English');
  return (
    <div style={{ width: 240 }}>
      <Kind {...props} value={value} onChange={setValue}>
        {options}
      </Kind>
    </div>
  );
}

/**
 * The examples with a title in place of a label get their accessible name from it.
 */
export const Plain = () => (
  <>
    <Example label="Language" />
    <Example label="Language" disabled />
    <Example title="Language" />
    <Example title="Language" withoutLine />
    <Example label="Language" value="" />
  </>
);

export const Outlined = () => (
  <>
    <Example Kind={SelectOutlined} title="Language" />
    <Example Kind={SelectOutlined} title="Language" disabled />
  </>
);

/**
 * The first select starts on the second device and can be changed. The other gets a list cut to
 * one item, which disables it, so it needs no `onChange`.
 */
export function Devices() {
  const [selectedId, setSelectedId] = useState('2');
  const items = [
    { deviceId: '1', label: 'Built-in microphone' },
    { deviceId: '2', label: 'Headset with a remarkably long name (0b0e:0422)' },
  ];
  return (
    <div style={{ display: 'grid', gap: 16, width: 240 }}>
      <DeviceSelect title="Microphone" items={items} selectedId={selectedId} onChange={setSelectedId} />
      <DeviceSelect title="Only microphone" items={items.slice(0, 1)} selectedId="1" />
    </div>
  );
}
