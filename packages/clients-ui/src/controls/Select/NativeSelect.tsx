import { noop } from '@pelora/utils';
import { type ChangeEvent, type ComponentProps, useLayoutEffect, useRef } from 'react';

export type NativeSelectProps = Omit<ComponentProps<'select'>, 'value' | 'onChange' | 'ref'> & {
  value?: string;
  onChange?: (value: string) => void;
};

/** A list of `SelectOption`. While no option has the value, none is shown as chosen. */
export function NativeSelect({ value, onChange = noop, ...attributes }: NativeSelectProps) {
  const elementRef = useRef<HTMLSelectElement>(null);
  // Not left to React: in place of none it shows the first option, which the user then could not choose.
  const showValue = () => {
    if (value !== undefined) elementRef.current!.value = value;
  };
  useLayoutEffect(showValue);

  const onChoice = ({ currentTarget }: ChangeEvent<HTMLSelectElement>) => {
    const choice = currentTarget.value;
    showValue();
    onChange(choice);
  };
  return <select {...attributes} ref={elementRef} onChange={onChoice} />;
}
