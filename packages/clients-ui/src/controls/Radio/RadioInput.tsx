import { resolveEventHandler } from '@pelora/utils';
import type { ChangeEvent, ComponentProps } from 'react';

export type RadioInputProps = Omit<ComponentProps<'input'>, 'type' | 'onChange'> & {
  onChange?: (checked: boolean) => void;
};

const onChecked = resolveEventHandler((event: ChangeEvent<HTMLInputElement>) => event.currentTarget.checked);

/** The native control under each radio. Where it is invisible, it still takes the clicks, the keys and the focus. */
export function RadioInput({ onChange, ...attributes }: RadioInputProps) {
  return <input {...attributes} type="radio" onChange={onChecked(onChange)} />;
}
