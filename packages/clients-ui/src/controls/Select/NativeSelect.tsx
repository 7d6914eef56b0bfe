import { resolveEventHandler } from '@pelora/utils';
import { type ChangeEvent, type ComponentProps, useLayoutEffect, useRef } from 'react';

export type NativeSelectProps = Omit<ComponentProps<'select'>, 'value' | 'onChange' | 'ref'> & {
  value?: string;
  onChange?: (value: string) => void;
};

const onValue = resolveEventHandler((event: ChangeEvent<HTMLSelectElement>) => event.currentTarget.value);

/** A list of `SelectOption`. While no option has the value, none is shown as chosen. */
export function NativeSelect({ value, onChange, ...attributes }: NativeSelectProps) {
  const elementRef = useRef<HTMLSelectElement>(null);
  // React shows the first option instead, which the user then could not choose.
  useLayoutEffect(() => {
    if (value !== undefined) elementRef.current!.value = value;
  });
  return <select {...attributes} ref={elementRef} value={value} onChange={onValue(onChange)} />;
}
