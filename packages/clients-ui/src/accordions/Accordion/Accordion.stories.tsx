/*
 * Shows `Accordion` in its main states. The component doesn't keep its own open state, so
 * `Example` holds it and feeds it back.
 */
import { useState } from 'react';

import { IconButton } from '../../buttons/IconButton/IconButton';
import { Accordion, type AccordionProps } from './Accordion';

/**
 * `active` is only the starting value here. With a switch, `onChange` alone brings the new state,
 * so `onClick` is left out.
 */
function Example({ active: initial = false, ...props }: AccordionProps) {
  const [active, setActive] = useState(initial);
  return (
    <div style={{ width: 320 }}>
      <Accordion
        label="Camera"
        {...props}
        active={active}
        onClick={props.toggleContent ? undefined : () => setActive(!active)}
        onChange={setActive}
      >
        The picture that others see
      </Accordion>
    </div>
  );
}

export const States = () => (
  <>
    <Example />
    <Example active />
    <Example active disabled />
  </>
);

export const WithSwitch = () => <Example active toggleContent label="Blur my background" />;
/**
 * Starts open, and the header offers no way to close it.
 */
export const AlwaysOpen = () => <Example active hasOpened={false} />;
export const WithMeta = () => <Example meta={<IconButton icon="help_outline" size="medium-small" title="Help" />} />;
