/*
 * Shows buttons grouped by SplitButtons: a call button with a menu button beside it, and a row of
 * three actions. Only the menu button has a handler; it flips the state held by Example, and no
 * menu is drawn.
 */
import { useState } from 'react';

import { Fab, type FabProps } from '../Fab/Fab';
import { SplitButton } from './SplitButton';
import { SplitButtons, SplitButtonsItem, type SplitButtonsProps } from './SplitButtons';

/**
 * The props are spread last, so a story can override the defaults, as the red button in Several
 * does.
 */
const CallAction = (props: FabProps) => <Fab mini flat color="split-button" shape="rounded-square" {...props} />;

function Example(props: SplitButtonsProps) {
  // Each Example has its own state, so in WithMenu pressing one arrow leaves the other two as they
  // are.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <SplitButtons {...props}>
      <SplitButtonsItem>
        <CallAction icon="mic" title="Turn off the microphone" />
      </SplitButtonsItem>
      <SplitButtonsItem>
        <SplitButton
          type="call-action"
          title="Choose a microphone"
          active={isOpen}
          onClick={() => setIsOpen(!isOpen)}
        />
      </SplitButtonsItem>
    </SplitButtons>
  );
}

export const WithMenu = () => (
  <>
    <Example joined />
    <Example joined withoutSplit />
    <Example joined directions="column" />
  </>
);

export const Several = () => (
  <SplitButtons>
    <SplitButtonsItem>
      <CallAction icon="screen_share" title="Stop screen sharing" color="red" />
    </SplitButtonsItem>
    <SplitButtonsItem>
      <CallAction icon="sensors" title="Share the sound" />
    </SplitButtonsItem>
    <SplitButtonsItem>
      <CallAction icon="edit" title="Draw" active />
    </SplitButtonsItem>
  </SplitButtons>
);
